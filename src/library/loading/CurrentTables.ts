import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { LocalTableStore, TableSchema } from '@/library/loading/LocalTableStore'
import { MemoryTableStore } from '@/library/loading/MemoryTableStore'
import { openLocalTables, type LocalDatabase } from '@/library/loading/openLocalTables'

/** Without this limit, a book could not be opened before the server has said who the user is. */
const OPENING_TIMEOUT_MS = 1000

/** The tables of the current user or server. Callers can request them before they are opened. */
export class CurrentTables {
  private readonly firstTables = PromiseUtils.createDeferred<LocalTableStore>()
  private tables = this.firstTables.promise
  private name?: string
  private emptyTables?: Promise<LocalTableStore>

  /** Replaces the current tables. Returns false if these tables are already open. */
  open(database: LocalDatabase): boolean {
    if (database.name === this.name) return false
    this.name = database.name
    this.tables = openLocalTables(database)
    this.firstTables.resolve(this.tables)
    return true
  }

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
