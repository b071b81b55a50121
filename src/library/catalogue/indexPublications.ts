import { CollectionRecord } from '@/library/records/CollectionRecord'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

/** Where a record stands; the item of a collection stands where its collection does. */
interface PublicationPosition {
  lang: string
  index: number
}

export interface PublicationIndexes {
  positions: Map<string, PublicationPosition>
  idsBySlug: Map<string, string>
}

export function indexPublications(lists: Record<string, readonly PublicationRecord[]>): PublicationIndexes {
  const positions: PublicationIndexes['positions'] = new Map()
  const idsBySlug: PublicationIndexes['idsBySlug'] = new Map()
  for (const [lang, list] of Object.entries(lists)) {
    list.forEach((listed, index) => {
      const position = { lang, index }
      for (const { id, slug } of listed instanceof CollectionRecord ? [...listed.items, listed] : [listed]) {
        positions.set(id, position)
        if (slug) idsBySlug.set(slug, id)
      }
    })
  }
  return { positions, idsBySlug }
}
