/** The hits of a search inside the book, through which the reader steps. */
export interface SearchNavigationState {
  bookId: string
  docId: string
  isTitle: boolean
  navigateIndex: number
  navigateList: unknown[]
  searchQuery: string
  totalResults: number
}

export const createSearchNavigation = (data: Partial<SearchNavigationState> = {}): SearchNavigationState => ({
  bookId: '',
  docId: '',
  isTitle: false,
  navigateIndex: 0,
  navigateList: [],
  searchQuery: '',
  totalResults: 0,
  ...data,
})
