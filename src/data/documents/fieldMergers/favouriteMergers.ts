/*
 * Merges the favourites of two document versions together with their removal times, which are kept
 * in `removedAt` so that a removal also applies to the other version's items.
 */
import { pickBy } from 'es-toolkit'
import {
  createMapMerger,
  mergeTimes,
  toMap,
  type FieldMerger,
} from '@/data/documents/fieldMergers/FieldMerger'
import type { FavouriteItem, FavouritePublicationsDocument } from '@/data/documents/UserDocuments'

/** Removes favourites that were removed on one device, unless they were added again later. */
const mergeFavourites: FieldMerger = (mine, other, isOtherLater, documents) => {
  const [removed, otherRemoved] = documents.map(
    (document) => (document as FavouritePublicationsDocument).removedAt,
  )
  const removedAt = toMap<number>(mergeTimes(removed, otherRemoved, isOtherLater, documents))
  const mergeItems = createMapMerger<FavouriteItem>({ getTime: ({ addedAt }) => addedAt })
  const items = toMap<FavouriteItem>(mergeItems(mine, other, isOtherLater, documents))
  // An item added at 5 and removed at 8 is dropped; added again at 9, it stays. Equal times keep
  // it.
  return pickBy(items, ({ addedAt = 0 }, id) => addedAt >= (removedAt[id] ?? 0))
}

export const favouriteMergers: Record<string, FieldMerger> = {
  favouritePubsMap: mergeFavourites,
  removedAt: mergeTimes,
}
