import type { ManagePublicationsState } from '@/core/constants/navigation/ManagePublicationsStates'
import type { CatalogueName } from '@/library/records/PublicationTableNames'

/** What has happened to a publication in memory while loads were on their way. */
type Change = 'changed' | 'added' | 'removed'

/** What overlapping loads know of each other; no screen follows it. */
export class CatalogueLoadTracker {
  /** Loads are numbered in the order in which they start. */
  startedCount = 0
  /** View modes that are being loaded for the first time. */
  readonly pendingByMode = new Map<ManagePublicationsState, Promise<null>>()
  /** View modes that found nothing and wait for the server. */
  readonly failedModes = new Set<ManagePublicationsState>()
  private readonly inPlace = new Map<CatalogueName, number>()
  private readonly changes = new Map<string, { change: Change; started: number }>()

  /** Gives whether no later load has put its catalogue in place before. */
  claimCatalogue(name: CatalogueName, load: number): boolean {
    if ((this.inPlace.get(name) ?? 0) > load) return false
    this.inPlace.set(name, load)
    return true
  }

  /** One that was added stays new to the loads from before, whatever changes in it. */
  recordChange(publicationId: string, change?: Change): void {
    const known = this.changes.get(publicationId)?.change ?? 'changed'
    this.changes.set(publicationId, { change: change ?? known, started: this.startedCount })
  }

  /** What has happened since the load has read its sources, by the publications' ids. */
  listChangesSince(load: number): [id: string, change: Change][] {
    return [...this.changes].flatMap(([id, { change, started }]) => (started >= load ? [[id, change]] : []))
  }
}
