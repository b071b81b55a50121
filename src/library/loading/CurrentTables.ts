import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { LocalTableStore, TableSchema } from '@/library/loading/LocalTableStore'
import { MemoryTableStore } from '@/library/loading/MemoryTableStore'
import { openLocalTables, type LocalDatabase } from '@/library/loading/openLocalTables'

/** In ms. A book opens although the server has not answered who its reader is. */
const PATIENCE = 1000

/** The tables that were opened last. Who asks before there are any waits for them. */
export class CurrentTables {
  private readonly first = PromiseUtils.createDeferred<LocalTableStore>()
  private tables = this.first.promise
  private name?: string
  private nobodys?: Promise<LocalTableStore>

  /** Gives whether these are other tables than before. */
  open(database: LocalDatabase): boolean {
    if (database.name === this.name) return false
    this.name = database.name
    this.tables = openLocalTables(database)
    this.first.resolve(this.tables)
    return true
  }

  whenOpened(): Promise<LocalTableStore> {
    return this.tables
  }

  /** Empty ones when nobody has come by then. */
  getWithTimeout(schema: TableSchema): Promise<LocalTableStore> {
    if (this.name !== undefined) return this.tables
    this.nobodys ??= PromiseUtils.wait(PATIENCE).then(() => new MemoryTableStore(schema))
    return Promise.race([this.tables, this.nobodys])
  }
}
