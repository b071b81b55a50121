import { CollectionRecord } from '@/library/records/CollectionRecord'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

/** The position of a record in the lists. The items of a collection have the position of their collection. */
interface PublicationPosition {
  lang: string
  index: number
}

/** The position of each record, by id, and the id of each record, by slug. */
export interface PublicationIndexes {
  positions: Map<string, PublicationPosition>
  idsBySlug: Map<string, string>
}

/** Creates the indexes that find a record by its id or slug. */
export function indexPublications(lists: Record<string, readonly PublicationRecord[]>): PublicationIndexes {
  const positions: PublicationIndexes['positions'] = new Map()
  const idsBySlug: PublicationIndexes['idsBySlug'] = new Map()
  for (const [lang, list] of Object.entries(lists)) {
    list.forEach((record, index) => {
      const position = { lang, index }
      for (const { id, slug } of record instanceof CollectionRecord ? [...record.items, record] : [record]) {
        positions.set(id, position)
        if (slug) idsBySlug.set(slug, id)
      }
    })
  }
  return { positions, idsBySlug }
}
