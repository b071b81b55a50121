import { AssetSources } from '@/core/constants/files/AssetSources'
import type { RawPublication } from '@/library/records/PublicationFields'

/** Marks entries that have just arrived, and the items of collections, as the server's. */
export function markAsRemote<Entry extends RawPublication>(publications: Entry[]): Entry[] {
  for (const publication of publications) {
    // A broken entry costs itself, not the whole answer.
    if (!(publication instanceof Object)) continue
    publication.assetsSource = AssetSources.REMOTE
    if (publication.type === 'Collection' && Array.isArray(publication.items)) {
      markAsRemote(publication.items.filter((item): item is RawPublication => item instanceof Object))
    }
  }
  return publications
}
