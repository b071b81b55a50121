import { uniqBy } from 'es-toolkit'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { hasPage } from '@/core/Destinations'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

/** While collections have no page, their books stand in their place. */
export function unpackCollections(publications: PublicationRecord[]): PublicationRecord[] {
  if (hasPage(RouteNames.COLLECTION)) return publications
  const books = publications.flatMap((record) => (record instanceof CollectionRecord ? record.items : record))
  return uniqBy(books, ({ id }) => id)
}
