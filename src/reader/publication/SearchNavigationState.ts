/** The results of a search in the open book, and the one to which the user has gone. */
export interface SearchNavigationState {
  bookId: string
  docId: string
  isTitle: boolean
  navigateIndex: number
  navigateList: unknown[]
  searchQuery: string
  totalResults: number
}

export const createSearchNavigation = (
  fields: Partial<SearchNavigationState> = {},
): SearchNavigationState => ({
  bookId: '',
  docId: '',
  isTitle: false,
  navigateIndex: 0,
  navigateList: [],
  searchQuery: '',
  totalResults: 0,
  ...fields,
})
