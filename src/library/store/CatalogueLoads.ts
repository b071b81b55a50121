import type { ManagePublicationsState } from '@/core/constants/navigation/ManagePublicationsStates'
import type { CatalogueName } from '@/library/records/PublicationTableNames'

/** What overlapping loads know of each other; no screen follows it. */
export class CatalogueLoads {
  /** Loads are numbered in the order in which they start. */
  started = 0
  /** View modes that are being loaded for the first time. */
  readonly pending = new Map<ManagePublicationsState, Promise<null>>()
  /** View modes that found nothing and wait for the server. */
  readonly missed = new Set<ManagePublicationsState>()
  private readonly inPlace = new Map<CatalogueName, number>()
  private readonly changes = new Map<string, number>()

  /** Gives whether no later load has put its catalogue in place before. */
  claim(name: CatalogueName, load: number): boolean {
    if ((this.inPlace.get(name) ?? 0) > load) return false
    this.inPlace.set(name, load)
    return true
  }

  noteChange(publicationId: string): void {
    this.changes.set(publicationId, this.started)
  }

  /** The publications that have changed since the load has read its sources. */
  listChangedSince(load: number): string[] {
    return [...this.changes].flatMap(([id, started]) => (started >= load ? id : []))
  }
}
