import type SwBookSearch from '@/search/element/SwBookSearch.vue'
import type SwPage from '@/search/element/SwPage.vue'
import type SwPageHeader from '@/search/element/SwPageHeader.vue'
import type SwVirtualKeyboard from '@/search/element/SwVirtualKeyboard.vue'

/**
 * The components that the search brings with it, for `<component :is>` inside a loader: until its content is
 * drawn they have only their names.
 */
export const searchComponents = {
  bookSearch: 'sw-book-search' as unknown as typeof SwBookSearch,
  page: 'sw-page' as unknown as typeof SwPage,
  pageHeader: 'sw-page-header' as unknown as typeof SwPageHeader,
  virtualKeyboard: 'sw-virtual-keyboard' as unknown as typeof SwVirtualKeyboard,
}
