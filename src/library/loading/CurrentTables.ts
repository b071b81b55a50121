import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import type { LocalTableStore } from '@/library/loading/LocalTableStore'
import { openLocalTables, type LocalDatabase } from '@/library/loading/openLocalTables'

/** The tables that were opened last. Who asks before there are any waits for them. */
export class CurrentTables {
  private readonly first = PromiseUtils.createDeferred<LocalTableStore>()
  private tables = this.first.promise
  private name?: string

  /** Gives whether these are other tables than before. */
  open(database: LocalDatabase): boolean {
    if (database.name === this.name) return false
    this.name = database.name
    this.tables = openLocalTables(database)
    this.first.resolve(this.tables)
    return true
  }

  get(): Promise<LocalTableStore> {
    return this.tables
  }
}
