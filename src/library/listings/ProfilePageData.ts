import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import type { PageProfile } from '@/library/listings/PageProfile'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

/** The data of an author page or a genre page. */
export interface ProfilePageData {
  publications: PublicationRecord[]
  searcher: LibrarySearcher
  sortStrategy: string
  profile: PageProfile
  head: { title: string; meta: { hid: string; name?: string; property?: string; content: string }[] }
}
