import { openDB, type IDBPDatabase } from 'idb'
import { uuid } from '@/core/utilities/identifiers'
import { runWithLock } from '@/platform/runWithLock'

export interface WaitingState<T> {
  set: T
  /** A random id that changes with each write. */
  mark: string
}

/**
 * Changes that stay on the device until the server has saved them, even after the page is closed. A "set" is what is
 * always saved as a whole, such as all paragraph notes of a book. It is identified by three texts, for example:
 *
 * - `owner`: "ann", the user who has made the changes
 * - `name`: "studyMaterials/notes", the kind of set
 * - `key`: the id of the book. Each kind has its own keys.
 */
export interface WaitingStates {
  /**
   * Stores a set, merged with the one that another tab may have stored. Returns the result, which contains the same
   * `set` object if merging changed nothing.
   */
  put<T>(owner: string, key: string, set: T, merge: (stored: T, set: T) => T): Promise<WaitingState<T>>
  read<T>(owner: string, key: string): Promise<WaitingState<T> | undefined>
  /** Removes the set only if it still has this mark. Otherwise a newer change would be lost. */
  remove(owner: string, key: string, mark: string): Promise<void>
  list<T>(owner: string): Promise<[key: string, set: T][]>
  /** Runs a task that saves the set. All tabs share the waiting states, so only one of them may do this at a time. */
  runInOneTab<T>(owner: string, key: string, task: () => Promise<T>): Promise<T>
}

type RowKey = [owner: string, name: string, key: string]

interface Row {
  mark: string
  /** The set as JSON, because IndexedDB cannot store the reactive objects of the stores. */
  text: string
}

const DATABASE = 'waiting-states'
const TABLE = 'states'

/** Returns the range of all row keys that begin with these parts. IndexedDB sorts the list `[]` after every text. */
const getKeyRange = (...parts: string[]): IDBKeyRange => IDBKeyRange.bound(parts, [...parts, []])

/** Opens the database for one task only: it is seldom needed, and browsers may close a database that stays open. */
async function withDatabase<T>(task: (database: IDBPDatabase) => Promise<T>): Promise<T> {
  const database = await openDB(DATABASE, 1, { upgrade: (created) => void created.createObjectStore(TABLE) })
  try {
    return await task(database)
  } finally {
    database.close()
  }
}

/** Changes a row in one transaction. `edit` returns undefined to delete it. */
function changeRow(rowKey: RowKey, edit: (stored?: Row) => Row | undefined): Promise<void> {
  return withDatabase(async (database) => {
    const { store, done } = database.transaction(TABLE, 'readwrite', { durability: 'strict' })
    const stored = (await store.get(rowKey)) as Row | undefined
    const row = edit(stored)
    if (row) await store.put(row, rowKey)
    else await store.delete(rowKey)
    await done
  })
}

/** Creates the functions that read and change the waiting states of one kind of set. `name` identifies the kind. */
export const createWaitingStates = (name: string): WaitingStates => ({
  async put(owner, key, set, merge) {
    const mark = uuid()
    const ownText = JSON.stringify(set)
    let text = ownText
    await changeRow([owner, name, key], (stored) => {
      if (stored) text = JSON.stringify(merge(JSON.parse(stored.text), set))
      return { mark, text }
    })
    return { mark, set: text === ownText ? set : JSON.parse(text) }
  },
  async read(owner, key) {
    const row = (await withDatabase((database) => database.get(TABLE, [owner, name, key]))) as Row | undefined
    return row && { mark: row.mark, set: JSON.parse(row.text) }
  },
  remove: (owner, key, mark) =>
    changeRow([owner, name, key], (stored) => (stored?.mark === mark ? undefined : stored)),
  list: (owner) =>
    withDatabase(async (database) => {
      const { store } = database.transaction(TABLE)
      const range = getKeyRange(owner, name)
      const [rowKeys, rows] = await Promise.all([store.getAllKeys(range), store.getAll(range)])
      return (rows as Row[]).map(({ text }, index) => [(rowKeys[index] as RowKey)[2], JSON.parse(text)])
    }),
  runInOneTab: (owner, key, task) => runWithLock([DATABASE, owner, name, key].join(' '), task),
})

/** Returns the names of all kinds of sets that this owner has waiting. */
export async function listWaitingSetNames(owner: string): Promise<string[]> {
  const rowKeys = (await withDatabase((database) =>
    database.getAllKeys(TABLE, getKeyRange(owner)),
  )) as RowKey[]
  return [...new Set(rowKeys.map(([, name]) => name))]
}

/** Deletes everything that waits for this owner, whose account was deleted. */
export const deleteWaitingStates = (owner: string): Promise<void> =>
  withDatabase((database) => database.delete(TABLE, getKeyRange(owner)))
