import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { LocalTableStore, TableSchema } from '@/library/loading/LocalTableStore'
import { MemoryTableStore } from '@/library/loading/MemoryTableStore'
import { openLocalTables, type LocalDatabase } from '@/library/loading/openLocalTables'

/**
 * How long `getWithTimeout` waits. The user id comes from the server, and opening a book must not be blocked until it
 * arrives.
 */
const OPENING_TIMEOUT_MS = 1000

/**
 * The tables of the database that was opened last. There is one for each user or, in `RemoteCache`, for each server.
 * Callers can request the tables before `open` has been called.
 */
export class CurrentTables {
  /** The tables of the first call of `open`. Callers that come earlier wait for them. */
  private readonly firstTables = PromiseUtils.createDeferred<LocalTableStore>()
  private tables = this.firstTables.promise
  /** The name of the current database. Undefined before the first call of `open`. */
  private name?: string
  /** Empty tables in memory. Resolves after the timeout. */
  private emptyTables?: Promise<LocalTableStore>

  /** Replaces the current tables. Returns false if these tables are already open. */
  open(database: LocalDatabase): boolean {
    if (database.name === this.name) return false
    this.name = database.name
    this.tables = openLocalTables(database)
    this.firstTables.resolve(this.tables)
    return true
  }

  /** Waits for the tables without a time limit. */
  whenOpened(): Promise<LocalTableStore> {
    return this.tables
  }

  /** Returns empty tables in memory if no tables are opened within a second. */
  getWithTimeout(schema: TableSchema): Promise<LocalTableStore> {
    if (this.name !== undefined) return this.tables
    this.emptyTables ??= PromiseUtils.wait(OPENING_TIMEOUT_MS).then(() => new MemoryTableStore(schema))
    return Promise.race([this.tables, this.emptyTables])
  }
}
