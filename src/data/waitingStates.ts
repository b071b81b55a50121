import { openDB, type IDBPDatabase } from 'idb'
import { uuid } from '@/core/utilities/identifiers'
import { runWithLock } from '@/platform/runWithLock'

export interface WaitingState<T> {
  set: T
  /** Changes with each write. */
  mark: string
}

/** Where a set waits for the server, also when the page is closed. Each owner finds his own. */
export interface WaitingStates {
  /** Joined with what another tab has put there; gives what waits now, which is `set` itself when nothing was joined. */
  put<T>(owner: string, key: string, set: T, join: (known: T, set: T) => T): Promise<WaitingState<T>>
  read<T>(owner: string, key: string): Promise<WaitingState<T> | undefined>
  /** Unless it was changed since then. */
  remove(owner: string, key: string, mark: string): Promise<void>
  list<T>(owner: string): Promise<[key: string, set: T][]>
  /** Tabs share what waits: one at a time sends it. */
  runInOneTab<T>(owner: string, key: string, task: () => Promise<T>): Promise<T>
}

type Place = [owner: string, name: string, key: string]

interface Row {
  mark: string
  /** Sets come out of the stores, whose records a database does not take as they are. */
  text: string
}

const DATABASE = 'waiting-states'
const TABLE = 'states'

const placesOf = (...place: string[]): IDBKeyRange => IDBKeyRange.bound(place, [...place, []])

/** Opened for each task: it is seldom needed, and a browser may close what stays open. */
async function run<T>(task: (database: IDBPDatabase) => Promise<T>): Promise<T> {
  const database = await openDB(DATABASE, 1, { upgrade: (created) => void created.createObjectStore(TABLE) })
  try {
    return await task(database)
  } finally {
    database.close()
  }
}

function change(place: Place, edit: (known?: Row) => Row | undefined): Promise<void> {
  return run(async (database) => {
    const { store, done } = database.transaction(TABLE, 'readwrite', { durability: 'strict' })
    const known = (await store.get(place)) as Row | undefined
    const row = edit(known)
    if (row) await store.put(row, place)
    else await store.delete(place)
    await done
  })
}

/** Under a name of its own for each kind of sets. */
export const createWaitingStates = (name: string): WaitingStates => ({
  async put(owner, key, set, join) {
    const mark = uuid()
    const own = JSON.stringify(set)
    let text = own
    await change([owner, name, key], (known) => {
      if (known) text = JSON.stringify(join(JSON.parse(known.text), set))
      return { mark, text }
    })
    return { mark, set: text === own ? set : JSON.parse(text) }
  },
  async read(owner, key) {
    const row = (await run((database) => database.get(TABLE, [owner, name, key]))) as Row | undefined
    return row && { mark: row.mark, set: JSON.parse(row.text) }
  },
  remove: (owner, key, mark) =>
    change([owner, name, key], (known) => (known?.mark === mark ? undefined : known)),
  list: (owner) =>
    run(async (database) => {
      const { store } = database.transaction(TABLE)
      const range = placesOf(owner, name)
      const [places, rows] = await Promise.all([store.getAllKeys(range), store.getAll(range)])
      return (rows as Row[]).map(({ text }, index) => [(places[index] as Place)[2], JSON.parse(text)])
    }),
  runInOneTab: (owner, key, task) => runWithLock([DATABASE, owner, name, key].join(' '), task),
})

/** The names under which something of this owner waits. */
export async function listWaitingSetNames(owner: string): Promise<string[]> {
  const places = (await run((database) => database.getAllKeys(TABLE, placesOf(owner)))) as Place[]
  return [...new Set(places.map(([, name]) => name))]
}

/** For an account that is gone. */
export const deleteWaitingStates = (owner: string): Promise<void> =>
  run((database) => database.delete(TABLE, placesOf(owner)))
