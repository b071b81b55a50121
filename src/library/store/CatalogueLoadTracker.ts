import type { ManagePublicationsState } from '@/core/constants/navigation/ManagePublicationsStates'
import type { CatalogueName } from '@/library/records/PublicationTableNames'

type Change = 'changed' | 'added' | 'removed'

/**
 * Prevents a load of the catalogue from overwriting newer data: the result of a later load, or changes that were made in the
 * meantime. It is not reactive.
 */
export class CatalogueLoadTracker {
  /** The number of loads that have started. It is also the number of the newest load. */
  startedCount = 0
  /** The running first loads, by library view mode. */
  readonly pendingByMode = new Map<ManagePublicationsState, Promise<null>>()
  /** The library view modes that could not be loaded. They are loaded again when the device is online. */
  readonly failedModes = new Set<ManagePublicationsState>()
  /** The number of the load that has last replaced each catalogue. */
  private readonly lastLoads = new Map<CatalogueName, number>()
  /** The changed publications, by id. `newestLoad` is the load that had started last before the change. */
  private readonly changes = new Map<string, { change: Change; newestLoad: number }>()

  /** Returns whether the load may replace the catalogue: not if a load that started later has already done so. */
  claimCatalogue(name: CatalogueName, loadNumber: number): boolean {
    if ((this.lastLoads.get(name) ?? 0) > loadNumber) return false
    this.lastLoads.set(name, loadNumber)
    return true
  }

  /** Without `change`, a publication that was added before still counts as added. */
  recordChange(publicationId: string, change?: Change): void {
    const previousChange = this.changes.get(publicationId)?.change ?? 'changed'
    this.changes.set(publicationId, { change: change ?? previousChange, newestLoad: this.startedCount })
  }

  /** Lists the ids of the publications that have changed since the load started. */
  listChangesSince(loadNumber: number): [id: string, change: Change][] {
    return [...this.changes].flatMap(([id, { change, newestLoad }]) =>
      newestLoad >= loadNumber ? [[id, change]] : [],
    )
  }
}
