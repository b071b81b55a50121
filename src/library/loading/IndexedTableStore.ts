import { openDB, type IDBPDatabase, type IDBPObjectStore } from 'idb'
import { getLogger } from '@/core/logging/Logger'
import type { LocalTableStore, TableSchema } from '@/library/loading/LocalTableStore'

type WritableTable = IDBPObjectStore<unknown, [string], string, 'readwrite'>

const logger = getLogger('LibraryStoreService')

const isClosed = (error: unknown): boolean => (error as Partial<Error>).name === 'InvalidStateError'

/** Tables of the browser's database. A write that fails is logged, and the catalogue in memory goes on. */
export class IndexedTableStore implements LocalTableStore {
  private constructor(
    private readonly openDatabase: () => Promise<IDBPDatabase>,
    private database: Promise<IDBPDatabase>,
  ) {}

  static async open(name: string, version: number, schema: TableSchema): Promise<IndexedTableStore> {
    const openDatabase = (): Promise<IDBPDatabase> =>
      openDB(name, version, {
        upgrade(created) {
          Object.entries(schema)
            .filter(([table]) => !created.objectStoreNames.contains(table))
            .forEach(([table, keyPath]) => created.createObjectStore(table, { keyPath }))
        },
      })
    const database = openDatabase()
    await database
    return new IndexedTableStore(openDatabase, database)
  }

  savePublication(table: string, row: object): Promise<void> {
    return this.savePublications(table, [row])
  }

  savePublications(table: string, rows: object[]): Promise<void> {
    return this.write(table, (store) => Promise.all(rows.map((row) => store.put(row))))
  }

  removeById(table: string, key: string): Promise<void> {
    return this.write(table, (store) => store.delete(key))
  }

  removeTable(table: string, keysToKeep: string[] = []): Promise<void> {
    return this.write(table, async (store) => {
      const keys = await store.getAllKeys()
      const dropped = keys.filter((key) => !keysToKeep.includes(String(key)))
      await Promise.all(dropped.map((key) => store.delete(key)))
    })
  }

  getTableData<Row>(table: string): Promise<Row[]> {
    return this.run((database) => database.getAll(table))
  }

  getById<Row>(key: string, table: string): Promise<Row | undefined> {
    return this.run((database) => database.get(table, key))
  }

  private async write(table: string, change: (store: WritableTable) => Promise<unknown>): Promise<void> {
    try {
      await this.run(async (database) => {
        const { store, done } = database.transaction(table, 'readwrite')
        await Promise.all([change(store), done])
      })
    } catch (error) {
      logger.error(error)
    }
  }

  /** The browser may close the database of a running page: whoever needs it next opens it again. */
  private async run<Result>(operation: (database: IDBPDatabase) => Promise<Result>): Promise<Result> {
    const used = this.database
    try {
      return await operation(await used)
    } catch (error) {
      if (!isClosed(error)) throw error
      if (this.database === used) this.database = this.openDatabase()
      return operation(await this.database)
    }
  }
}
