import type SwBookSearch from '@/search/element/SwBookSearch.vue'

/**
 * The components that the search brings with it, for `<component :is>` inside a loader: until its content is
 * drawn they have only their names.
 */
export const searchTags = {
  bookSearch: 'sw-book-search' as unknown as typeof SwBookSearch,
}
