import { getLogger } from '@/core/logging/Logger'
import type { StoredDocument } from '@/core/StoredDocument'
import { DatabaseNames } from '@/data/agent/agentConfigBuilder'
import type { AgentFailure } from '@/data/agent/agentFailures'
import { AgentTools } from '@/data/agent/AgentTools'
import type { Pouch } from '@/data/agent/loadPouch'

/** Where the copies lie on the device. */
interface LocalDatabase {
  readonly customDbName: string
  bulkDocs(documents: StoredDocument[]): Promise<unknown>
  getByKeys<T extends StoredDocument>(keys: string[]): Promise<T[]>
  getAllByPrefix<T extends StoredDocument>(prefix: string): Promise<T[]>
}

export interface ServerDatabase {
  open: () => Pouch
  /** How long a cached document counts as fresh, in ms. */
  maxAge: number
}

export interface DocumentRequest {
  prefix?: string
  /** Of the server's design document "schema". */
  view?: string
  keys?: string[]
  force?: boolean
}

const logger = getLogger('agentStorage.query')
const SILENT_STATUSES = [undefined, 0, 404]

async function readOnline<T extends StoredDocument>(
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

/** On the device a copy of a class activity is stored without the id of its class. */
function findLocal(fetched: StoredDocument, local: readonly ClassActivity[]): StoredDocument | undefined {
  return local.find(
    ({ _id, activity, meta }) =>
      _id === fetched._id || (activity?.isClass && `${_id}_${meta?.courseId}` === fetched._id),
  )
}

interface ClassActivity extends StoredDocument {
  activity?: { isClass?: boolean }
  meta?: { courseId?: string }
}

function cache<T extends StoredDocument>(database: LocalDatabase, fetched: T[], local: T[]): T[] {
  const last_update = Date.now()
  const cached = fetched.map(({ _rev, ...document }) => {
    const rev = findLocal(document as T, local)?._rev
    return { ...document, ...(rev && { _rev: rev }), last_update } as T
  })
  database.bulkDocs(cached).catch((error) => logger.warn('could not keep documents:', error))
  return cached
}

/**
 * Answers from the local copies when they are complete, and refreshes old ones meanwhile;
 * else from the server, and from the local copies after all when that cannot be had. Shared documents that are
 * asked for by their ids grow old with their lists only.
 */
export async function readThroughCache<T extends StoredDocument>(
  database: LocalDatabase,
  server: ServerDatabase,
  request: DocumentRequest,
): Promise<T[]> {
  const { prefix, keys, force } = request
  const local = prefix ? await database.getAllByPrefix<T>(prefix) : await database.getByKeys<T>(keys ?? [])

  const askServer = async (reason: string): Promise<T[]> => {
    logger.trace(`customRequest ${reason}`, database.customDbName)
    try {
      return cache(database, await readOnline<T>(server, request), local)
    } catch (error) {
      if (!SILENT_STATUSES.includes((error as Partial<AgentFailure>).status)) {
        logger.warn('online read failed:', database.customDbName, error)
      }
      return local
    }
  }

  if (!local.length || (keys && keys.length !== local.length)) {
    return askServer('got empty or incomplete result. going online')
  }
  if (force) return askServer('forced online request')
  const canAge = prefix !== undefined || database.customDbName !== DatabaseNames.query
  const oldest = Date.now() - server.maxAge
  if (canAge && local.some(({ last_update }) => last_update && last_update < oldest)) {
    void askServer('data need to be updated. going online')
  }
  return local
}
