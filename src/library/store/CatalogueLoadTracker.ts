import type { ManagePublicationsState } from '@/core/constants/navigation/ManagePublicationsStates'
import type { CatalogueName } from '@/library/records/PublicationTableNames'

type Change = 'changed' | 'added' | 'removed'

/**
 * Prevents the result of a slow load from overwriting newer data: the result of a load that started later, or changes
 * that were made during the load. It is not reactive.
 */
export class CatalogueLoadTracker {
  /** The number of the load that has started last. Loads are numbered from 1. */
  newestLoadNumber = 0
  /** The promises of library view modes that are loading for the first time. */
  readonly pendingByMode = new Map<ManagePublicationsState, Promise<null>>()
  /** The library view modes that could not be loaded. They are loaded again when the device is online. */
  readonly failedModes = new Set<ManagePublicationsState>()
  /** For each catalogue, the number of the last load with a complete result for it. */
  private readonly loadNumbers = new Map<CatalogueName, number>()
  /** The changed publications, by id. `newestLoad` is the value of `newestLoadNumber` at the time of the change. */
  private readonly changes = new Map<string, { change: Change; newestLoad: number }>()

  /** Returns whether the catalogue already contains the result of a load that started later than this one. */
  hasLaterResult(name: CatalogueName, loadNumber: number): boolean {
    return (this.loadNumbers.get(name) ?? 0) > loadNumber
  }

  recordResult(name: CatalogueName, loadNumber: number): void {
    this.loadNumbers.set(name, loadNumber)
  }

  /**
   * Records that a publication has changed. Without `change`, the previous change still counts, so that a publication
   * that was added and then edited is "added". If there is none, the publication is "changed".
   */
  recordChange(publicationId: string, change?: Change): void {
    const previousChange = this.changes.get(publicationId)?.change ?? 'changed'
    this.changes.set(publicationId, { change: change ?? previousChange, newestLoad: this.newestLoadNumber })
  }

  /** Lists the ids of the publications that have changed since the load started. */
  listChangesSince(loadNumber: number): [id: string, change: Change][] {
    return [...this.changes].flatMap(([id, { change, newestLoad }]) =>
      newestLoad >= loadNumber ? [[id, change]] : [],
    )
  }
}
