/** The results of a search in the open book, and the one that the user has opened. */
export interface SearchNavigationState {
  bookId: string
  /** The id of the opened result in the search index. */
  docId: string
  isTitle: boolean
  /** The position of the opened result in `navigateList`, from 0. */
  navigateIndex: number
  /** The passages that match the search. */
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
