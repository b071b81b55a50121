import { onBeforeUnmount } from 'vue'
import { toHeadTags } from '@/layouts/page/toHeadTags'
import { usePageHead } from '@/layouts/page/usePageHead'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { findWayBack, keepWayBack, type Way } from '@/library/listings/findWayBack'
import type { ProfilePageData } from '@/library/listings/loadAuthorPage'
import { useListing } from '@/library/listings/useListing'
import { useScrollRestoration } from '@/library/page/useScrollRestoration'

/** What the pages of an author and of a genre have in common. */
export function useProfilePage(
  page: ProfilePageData,
  getVisited: () => Way,
  remember: (searcher: LibrarySearcher) => void,
) {
  const { title, meta } = page.head
  usePageHead((common) => ({
    ...common,
    title: title || page.profile.name,
    ...toHeadTags({ meta, link: [] }),
  }))
  useScrollRestoration()
  onBeforeUnmount(() => keepWayBack(getVisited()))
  return { ...useListing(page, remember), wayBack: findWayBack(getVisited()) }
}
