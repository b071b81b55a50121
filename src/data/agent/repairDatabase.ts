import { deleteDB, openDB, type IDBPDatabase } from 'idb'
import { getLogger } from '@/core/logging/Logger'
import { OWNER_ID } from '@/data/agent/documentOwner'

/** Names of PouchDB's object stores in IndexedDB. */
const DOCUMENTS = 'document-store'
const REVISIONS = 'by-sequence'
const LOCAL_DOCUMENTS = 'local-store'

interface DocumentRow {
  id: string
  /** JSON with the tree of the document's revisions. */
  data: string
}

interface Revision {
  key: IDBValidKey
  generation: number
  hash: string
  isDeleted: boolean
}

const logger = getLogger('agentStorage')

function isIntact({ data }: DocumentRow): boolean {
  try {
    return Array.isArray((JSON.parse(data) as { rev_tree?: unknown }).rev_tree)
  } catch {
    return false
  }
}

const getIndexedDbName = (name: string): string => `_pouch_${name}`

/**
 * Returns whether the database exists, or true in old browsers, which cannot list their databases. This avoids
 * creating a database only to find it empty, which takes seconds on a slow device.
 */
export async function mayDatabaseExist(name: string): Promise<boolean> {
  const databases = await indexedDB.databases?.().catch(() => undefined)
  return databases?.some((database) => database.name === getIndexedDbName(name)) ?? true
}

/** Returns undefined if the database does not exist. `openDB` would create it, so the upgrade is aborted. */
async function openExistingDatabase(name: string): Promise<IDBPDatabase | undefined> {
  try {
    return await openDB(name, undefined, {
      upgrade(_database, _old, _new, transaction) {
        transaction.done.catch(() => undefined)
        transaction.abort()
      },
    })
  } catch (error) {
    if ((error as Error).name === 'AbortError') return undefined
    throw error
  }
}

/** Creates the row that PouchDB needs to find the document with this revision. */
const createDocumentRow = ({ id }: DocumentRow, { key, generation, hash, isDeleted }: Revision) => ({
  id,
  seq: key,
  winningRev: `${generation}-${hash}`,
  deletedOrLocal: isDeleted ? '1' : '0',
  data: JSON.stringify({
    id,
    seq: key,
    rev_tree: [
      { pos: generation, ids: [hash, { status: 'available', ...(isDeleted && { deleted: true }) }, []] },
    ],
  }),
})

/** Replaces the damaged rows by new ones for the newest revisions. Deletes those that have no revision left. */
async function repairDocuments(database: IDBPDatabase, damaged: DocumentRow[]): Promise<void> {
  const transaction = database.transaction([DOCUMENTS, REVISIONS, LOCAL_DOCUMENTS], 'readwrite')
  const documents = transaction.objectStore(DOCUMENTS)
  const revisions = transaction.objectStore(REVISIONS)
  const localDocuments = transaction.objectStore(LOCAL_DOCUMENTS)
  const newest = new Map<string, Revision>()
  for (let row = await revisions.openCursor(); row; row = await row.continue()) {
    const { _doc_id_rev: name, _deleted = false } = row.value as { _doc_id_rev: string; _deleted?: boolean }
    // For example "tags-b1_ann::3-f00d".
    const [, id = '', generation = '', hash = ''] = /^(.*)::(\d+)-(.*)$/s.exec(name) ?? []
    if (Number(generation) < (newest.get(id)?.generation ?? 0)) continue
    newest.set(id, { key: row.key, generation: Number(generation), hash, isDeleted: _deleted })
  }
  for (const row of damaged) {
    const revision = newest.get(row.id)
    await (revision ? documents.put(createDocumentRow(row, revision)) : documents.delete(row.id))
  }
  // Except for the owner, these documents say how far the replication has come. Without them, it starts again and loads
  // what is missing.
  for (const key of await localDocuments.getAllKeys()) {
    if (key !== OWNER_ID) await localDocuments.delete(key)
  }
  await transaction.done
}

/**
 * Repairs damaged documents, and deletes a database without object stores. PouchDB would wait for these forever. What
 * is lost on the device is loaded from the server again.
 */
export async function repairDatabase(name: string): Promise<void> {
  if (!(await mayDatabaseExist(name))) return
  const indexedDbName = getIndexedDbName(name)
  const database = await openExistingDatabase(indexedDbName)
  if (!database) return
  try {
    if (!database.objectStoreNames.contains(DOCUMENTS)) {
      logger.error(`The database ${name} is empty and will be created again`)
      database.close()
      await deleteDB(indexedDbName)
      return
    }
    const damaged = ((await database.getAll(DOCUMENTS)) as DocumentRow[]).filter((row) => !isIntact(row))
    if (!damaged.length) return
    logger.error(`The database ${name} has ${damaged.length} damaged documents`)
    await repairDocuments(database, damaged)
  } finally {
    database.close()
  }
}
