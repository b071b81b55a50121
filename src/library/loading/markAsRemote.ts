import { AssetSources } from '@/core/constants/files/AssetSources'
import type { RawPublication } from '@/library/records/PublicationFields'

/** Sets the source of publications, and of the books in collections, to the server. Returns the same list. */
export function markAsRemote<Entry extends RawPublication>(publications: Entry[]): Entry[] {
  for (const publication of publications) {
    // A damaged entry must not prevent the others from loading.
    if (!(publication instanceof Object)) continue
    publication.assetsSource = AssetSources.REMOTE
    if (publication.type === 'Collection' && Array.isArray(publication.items)) {
      markAsRemote(publication.items.filter((item): item is RawPublication => item instanceof Object))
    }
  }
  return publications
}
