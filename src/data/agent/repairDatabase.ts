import { deleteDB, openDB, type IDBPDatabase } from 'idb'
import { getLogger } from '@/core/logging/Logger'

/** The tables in which the document databases keep theirs in the browser. */
const DOCUMENTS = 'document-store'
const REVISIONS = 'by-sequence'
const LOCAL = 'local-store'
const OWNER = '_local/owner'

interface DocumentRow {
  id: string
  /** The tree of the revisions, as JSON text. */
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

const getStoredName = (name: string): string => `_pouch_${name}`

/** Old browsers cannot tell. Making a database only to find it empty takes a slow device seconds. */
export async function mayDatabaseExist(name: string): Promise<boolean> {
  const databases = await indexedDB.databases?.().catch(() => undefined)
  return databases?.some((database) => database.name === getStoredName(name)) ?? true
}

/** Nothing when there is no such database yet: asking must not make one. */
async function openExisting(name: string): Promise<IDBPDatabase | undefined> {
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

const describe = ({ id }: DocumentRow, { key, generation, hash, isDeleted }: Revision) => ({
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

/** What a damaged row described is described anew, or left out when its content is gone as well. */
async function mendDocuments(database: IDBPDatabase, damaged: DocumentRow[]): Promise<void> {
  const transaction = database.transaction([DOCUMENTS, REVISIONS, LOCAL], 'readwrite')
  const documents = transaction.objectStore(DOCUMENTS)
  const revisions = transaction.objectStore(REVISIONS)
  const local = transaction.objectStore(LOCAL)
  const newest = new Map<string, Revision>()
  for (let row = await revisions.openCursor(); row; row = await row.continue()) {
    const { _doc_id_rev: name, _deleted = false } = row.value as { _doc_id_rev: string; _deleted?: boolean }
    const [, id = '', generation = '', hash = ''] = /^(.*)::(\d+)-(.*)$/s.exec(name) ?? []
    if (Number(generation) < (newest.get(id)?.generation ?? 0)) continue
    newest.set(id, { key: row.key, generation: Number(generation), hash, isDeleted: _deleted })
  }
  for (const row of damaged) {
    const revision = newest.get(row.id)
    await (revision ? documents.put(describe(row, revision)) : documents.delete(row.id))
  }
  // Where replication stood: from its beginning it brings what is missing.
  for (const key of await local.getAllKeys()) if (key !== OWNER) await local.delete(key)
  await transaction.done
}

/**
 * A damaged document, or a database without its tables, would never answer, and keep all others waiting.
 * What the device holds stays; the rest comes from the server again.
 */
export async function repairDatabase(name: string): Promise<void> {
  if (!(await mayDatabaseExist(name))) return
  const storedName = getStoredName(name)
  const database = await openExisting(storedName)
  if (!database) return
  try {
    if (!database.objectStoreNames.contains(DOCUMENTS)) {
      logger.error(`The database ${name} is empty, and is made anew`)
      database.close()
      await deleteDB(storedName)
      return
    }
    const damaged = ((await database.getAll(DOCUMENTS)) as DocumentRow[]).filter((row) => !isIntact(row))
    if (!damaged.length) return
    logger.error(`The database ${name} has ${damaged.length} damaged documents`)
    await mendDocuments(database, damaged)
  } finally {
    database.close()
  }
}
