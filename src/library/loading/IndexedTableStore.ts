import { openDB, type IDBPDatabase, type IDBPObjectStore } from 'idb'
import { getLogger } from '@/core/logging/Logger'
import type { LocalTableStore, TableSchema } from '@/library/loading/LocalTableStore'

type WritableTable = IDBPObjectStore<unknown, [string], string, 'readwrite'>

const logger = getLogger('LibraryStoreService')

const isDatabaseClosedError = (error: unknown): boolean =>
  (error as Partial<Error>).name === 'InvalidStateError'

/** Tables in IndexedDB. If writing fails, the error is only logged, because the catalogue is also in memory. */
export class IndexedTableStore implements LocalTableStore {
  private constructor(
    private readonly openDatabase: () => Promise<IDBPDatabase>,
    private database: Promise<IDBPDatabase>,
  ) {}

  static async open(name: string, version: number, schema: TableSchema): Promise<IndexedTableStore> {
    const openDatabase = (): Promise<IDBPDatabase> =>
      openDB(name, version, {
        upgrade(upgradedDatabase) {
          Object.entries(schema)
            .filter(([table]) => !upgradedDatabase.objectStoreNames.contains(table))
            .forEach(([table, keyPath]) => upgradedDatabase.createObjectStore(table, { keyPath }))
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
    return this.changeTable(table, (store) => Promise.all(rows.map((row) => store.put(row))))
  }

  removeById(table: string, key: string): Promise<void> {
    return this.changeTable(table, (store) => store.delete(key))
  }

  removeTable(table: string, keysToKeep: string[] = []): Promise<void> {
    return this.changeTable(table, async (store) => {
      const keys = await store.getAllKeys()
      const deletedKeys = keys.filter((key) => !keysToKeep.includes(String(key)))
      await Promise.all(deletedKeys.map((key) => store.delete(key)))
    })
  }

  getTableData<Row>(table: string): Promise<Row[]> {
    return this.runOperation((database) => database.getAll(table))
  }

  getById<Row>(key: string, table: string): Promise<Row | undefined> {
    return this.runOperation((database) => database.get(table, key))
  }

  private async changeTable(
    table: string,
    change: (store: WritableTable) => Promise<unknown>,
  ): Promise<void> {
    try {
      await this.runOperation(async (database) => {
        const { store, done } = database.transaction(table, 'readwrite')
        await Promise.all([change(store), done])
      })
    } catch (error) {
      logger.error(error)
    }
  }

  /** The browser can close the database while the page is open. It is then opened again, and the operation repeated. */
  private async runOperation<Result>(
    operation: (database: IDBPDatabase) => Promise<Result>,
  ): Promise<Result> {
    const usedDatabase = this.database
    try {
      return await operation(await usedDatabase)
    } catch (error) {
      if (!isDatabaseClosedError(error)) throw error
      if (this.database === usedDatabase) this.database = this.openDatabase()
      return operation(await this.database)
    }
  }
}
