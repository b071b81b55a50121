import { getLogger } from '@/core/logging/Logger'
import type { StoredDocument } from '@/core/StoredDocument'
import { DatabaseNames } from '@/data/agent/agentConfigBuilder'
import type { AgentFailure } from '@/data/agent/agentFailures'
import { AgentTools } from '@/data/agent/AgentTools'
import type { Pouch } from '@/data/agent/loadPouch'

/** The database on the device with the cached documents. */
interface LocalDatabase {
  readonly customDbName: string
  bulkDocs(documents: StoredDocument[]): Promise<unknown>
  getByKeys<T extends StoredDocument>(keys: string[]): Promise<T[]>
  getAllByPrefix<T extends StoredDocument>(prefix: string): Promise<T[]>
}

export interface ServerDatabase {
  open: () => Pouch
  /** In ms. Older copies on the device are loaded again. */
  maxAge: number
}

export interface DocumentRequest {
  prefix?: string
  /** The name of a view in the server's design document "schema". */
  view?: string
  /** The ids of the documents or, with `view`, the keys in that view. */
  keys?: string[]
  /** Loads the documents from the server even if the copies on the device are complete and new. */
  force?: boolean
}

const logger = getLogger('agentStorage.query')
/** Status codes of errors that are not logged: the server is unreachable, or the document is missing. */
const SILENT_STATUSES = [undefined, 0, 404]

async function fetchDocuments<T extends StoredDocument>(
  server: ServerDatabase,
  { prefix, view, keys = [] }: DocumentRequest,
): Promise<T[]> {
  const remote = server.open()
  const range = { startkey: prefix, endkey: `${prefix}\uffff` }
  const result = view
    ? await remote.query(`schema/${view}`, { keys, include_docs: true })
    : await remote.allDocs({ include_docs: true, ...(prefix ? range : { keys }) })
  return AgentTools.pouch.extractDocs(result as { rows: { doc?: T }[] })
}

/** Finds the copy on the device. There, the id of a class activity does not end with the id of the class. */
function findLocalCopy(fetched: StoredDocument, local: readonly ClassActivity[]): StoredDocument | undefined {
  return local.find(
    ({ _id, activity, meta }) =>
      _id === fetched._id || (activity?.isClass && `${_id}_${meta?.courseId}` === fetched._id),
  )
}

interface ClassActivity extends StoredDocument {
  activity?: { isClass?: boolean }
  meta?: { courseId?: string }
}

function saveCopies<T extends StoredDocument>(database: LocalDatabase, fetched: T[], local: T[]): T[] {
  const last_update = Date.now()
  const copies = fetched.map(({ _rev, ...document }) => {
    const rev = findLocalCopy(document as T, local)?._rev
    return { ...document, ...(rev && { _rev: rev }), last_update } as T
  })
  database.bulkDocs(copies).catch((error) => logger.warn('Could not save documents from the server:', error))
  return copies
}

/**
 * Returns the copies on the device if they are complete, and updates old ones in the background. Otherwise, returns
 * the documents from the server, or the incomplete copies if the server cannot be reached.
 */
export async function readThroughCache<T extends StoredDocument>(
  database: LocalDatabase,
  server: ServerDatabase,
  request: DocumentRequest,
): Promise<T[]> {
  const { prefix, keys, force } = request
  const local = prefix ? await database.getAllByPrefix<T>(prefix) : await database.getByKeys<T>(keys ?? [])

  const fetchAndSave = async (reason: string): Promise<T[]> => {
    logger.trace(`customRequest ${reason}`, database.customDbName)
    try {
      return saveCopies(database, await fetchDocuments<T>(server, request), local)
    } catch (error) {
      if (!SILENT_STATUSES.includes((error as Partial<AgentFailure>).status)) {
        logger.warn('Could not load documents from the server:', database.customDbName, error)
      }
      return local
    }
  }

  if (!local.length || (keys && keys.length !== local.length)) {
    return fetchAndSave('got empty or incomplete result. going online')
  }
  if (force) return fetchAndSave('forced online request')
  // Shared documents that are requested by id never expire: they are updated when their list is requested by prefix.
  const canExpire = prefix !== undefined || database.customDbName !== DatabaseNames.query
  const minTime = Date.now() - server.maxAge
  if (canExpire && local.some(({ last_update }) => last_update && last_update < minTime)) {
    void fetchAndSave('data need to be updated. going online')
  }
  return local
}
