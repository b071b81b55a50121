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

/** Requests documents by `prefix`, by `keys`, or by all of `prefix`, `view` and `keys`. */
export interface DocumentRequest {
  /** The beginning of the ids. With `view`, it only finds the copies on the device, where there are no views. */
  prefix?: string
  /** The name of a view in the server's design document "schema". */
  view?: string
  /** The ids of the documents or, with `view`, the keys in that view, such as a user. */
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
  const idFilter = prefix ? { startkey: prefix, endkey: `${prefix}\uffff` } : { keys }
  const result = view
    ? await remote.query(`schema/${view}`, { keys, include_docs: true })
    : await remote.allDocs({ include_docs: true, ...idFilter })
  return AgentTools.pouch.extractDocs(result as { rows: { doc?: T }[] })
}

interface ClassActivity extends StoredDocument {
  activity?: { isClass?: boolean }
  meta?: { courseId?: string }
}

/**
 * Finds the copy on the device. In the database of a study class, the ids of activities end with the id of the class,
 * but `AgentDatabase` removes this ending when it returns a document. So if the class has the id "c5", the activity
 * "quiz_c5" from the server is the same document as "quiz" in `local`.
 */
function findLocalCopy(fetched: StoredDocument, local: readonly ClassActivity[]): StoredDocument | undefined {
  return local.find(
    ({ _id, activity, meta }) =>
      _id === fetched._id || (activity?.isClass && `${_id}_${meta?.courseId}` === fetched._id),
  )
}

/** Gives the documents from the server the revisions of their local copies, which they will replace. */
function createCopies<T extends StoredDocument>(fetched: T[], local: T[]): T[] {
  const last_update = Date.now()
  return fetched.map(({ _rev, ...document }) => {
    const localRev = findLocalCopy(document as T, local)?._rev
    return { ...document, ...(localRev && { _rev: localRev }), last_update } as T
  })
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
      const copies = createCopies(await fetchDocuments<T>(server, request), local)
      database
        .bulkDocs(copies)
        .catch((error) => logger.warn('Could not save documents from the server:', error))
      return copies
    } catch (error) {
      if (!SILENT_STATUSES.includes((error as Partial<AgentFailure>).status)) {
        logger.warn('Could not load documents from the server:', database.customDbName, error)
      }
      return local
    }
  }

  // With `view`, this is only a guess: a single key can stand for several documents.
  const isIncomplete = !local.length || (keys && keys.length !== local.length)
  if (isIncomplete) return fetchAndSave('got empty or incomplete result. going online')
  if (force) return fetchAndSave('forced online request')
  // Shared documents that are requested by id never expire: they are updated when their list is requested by prefix.
  const canExpire = prefix !== undefined || database.customDbName !== DatabaseNames.query
  const minTime = Date.now() - server.maxAge
  // Documents without `last_update` were not loaded by this function, and never expire.
  const isExpired = canExpire && local.some(({ last_update }) => last_update && last_update < minTime)
  if (isExpired) void fetchAndSave('data need to be updated. going online')
  return local
}
