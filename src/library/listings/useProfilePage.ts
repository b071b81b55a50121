import { onBeforeUnmount } from 'vue'
import { toHeadTags } from '@/layouts/page/toHeadTags'
import { usePageHead } from '@/layouts/page/usePageHead'
import type { LibrarySearcher } from '@/library/catalogue/LibrarySearcher'
import { findBackRoute, savePreviousRoute, type PreviousRoute } from '@/library/page/previousRoute'
import type { ProfilePageData } from '@/library/listings/ProfilePageData'
import { usePublicationSearch } from '@/library/listings/usePublicationSearch'
import { useScrollRestoration } from '@/library/page/useScrollRestoration'

/** The common logic of author pages and genre pages. */
export function useProfilePage(
  page: ProfilePageData,
  getPreviousRoute: () => PreviousRoute,
  saveSearcher: (searcher: LibrarySearcher) => void,
) {
  const { title, meta } = page.head
  usePageHead((common) => ({
    ...common,
    title: title || page.profile.name,
    ...toHeadTags({ meta, link: [] }),
  }))
  useScrollRestoration()
  // Unlike most pages, these pages do not save their own route, but that of the page before.
  onBeforeUnmount(() => savePreviousRoute(getPreviousRoute()))
  return { ...usePublicationSearch(page, saveSearcher), backRoute: findBackRoute(getPreviousRoute()) }
}
