import type SwBookSearch from '@/search/element/SwBookSearch.vue'
import type SwPage from '@/search/element/SwPage.vue'
import type SwPageHeader from '@/search/element/SwPageHeader.vue'
import type SwVirtualKeyboard from '@/search/element/SwVirtualKeyboard.vue'

/**
 * The components of the search, for `<component :is>` in a `SearchLoader`. They are only names at run time: the code of
 * the search registers the components with Vue when it is loaded.
 */
export const searchComponents = {
  bookSearch: 'sw-book-search' as unknown as typeof SwBookSearch,
  page: 'sw-page' as unknown as typeof SwPage,
  pageHeader: 'sw-page-header' as unknown as typeof SwPageHeader,
  virtualKeyboard: 'sw-virtual-keyboard' as unknown as typeof SwVirtualKeyboard,
}
