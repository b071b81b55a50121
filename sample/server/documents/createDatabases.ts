import { mkdir, readdir } from 'node:fs/promises'
import { join } from 'node:path'
import leveldbAdapter from 'pouchdb-adapter-leveldb'
import memoryAdapter from 'pouchdb-adapter-memory'
import PouchCore from 'pouchdb-core'
import mapReduce from 'pouchdb-mapreduce'
import { autoClosingLevel } from './autoClosingLevel'
import { isUserDatabase } from './databaseNames'
import { preventReadCrash } from './preventReadCrash'
import { rejectUnsafeWrites } from './rejectUnsafeWrites'

/** The databases of the document server, by their stored names. */
export interface Databases {
  /** Returns a database. Opens it if it is not open, and creates it if it does not exist. */
  open: (storedName: string) => PouchDB.Database
  delete: (storedName: string) => Promise<void>
  closeAll: () => Promise<void>
  /**
   * The PouchDB class for express-pouchdb. It makes express-pouchdb use the databases that are already open. Otherwise,
   * express-pouchdb would open them a second time, and notice new databases too late.
   */
  Pouch: new (name?: string) => PouchDB.Database
}

const PouchWithPlugins = PouchCore.plugin(leveldbAdapter).plugin(memoryAdapter).plugin(mapReduce)
let memoryServerCount = 0

/** Without a folder, the databases are stored in memory. */
export async function createDatabases(folder?: string): Promise<Databases> {
  if (folder) await mkdir(folder, { recursive: true })
  const Pouch = PouchWithPlugins.defaults(
    folder
      ? { adapter: 'leveldb', prefix: join(folder, '/') }
      : { adapter: 'memory', prefix: `memory-${(memoryServerCount += 1)}-` },
  )
  const storedNames = new Set(folder ? await readdir(folder) : [])
  const openDatabases = new Map<string, PouchDB.Database>()

  function open(storedName: string): PouchDB.Database {
    const existing = openDatabases.get(storedName)
    if (existing) return existing
    // The databases that all users share stay open. Their lock tells a second server that this state folder is in use.
    const closesWhenIdle = folder && isUserDatabase(storedName)
    const database = new Pouch(storedName, closesWhenIdle ? { db: autoClosingLevel } : {})
    preventReadCrash(database)
    if (isUserDatabase(storedName)) rejectUnsafeWrites(database)
    openDatabases.set(storedName, database)
    storedNames.add(storedName)
    return database
  }

  return {
    open,
    async delete(storedName) {
      await open(storedName).destroy()
      openDatabases.delete(storedName)
      storedNames.delete(storedName)
    },
    async closeAll() {
      await Promise.all([...openDatabases.values()].map((database) => database.close()))
    },
    Pouch: Object.assign(Pouch, {
      // express-pouchdb looks for open databases here, before it opens one itself.
      __dbCacheMap: { get: open },
      // express-pouchdb passes a callback in some places, and uses the promise in others.
      async allDbs(done?: (error: null, names: string[]) => void) {
        done?.(null, [...storedNames])
        return [...storedNames]
      },
    }),
  }
}
