import type { FoundBook, LibrarySearchResult, PassageWithText } from '@/search/element/FoundBook'

interface State {
  /** Whether the search page is open. */
  isShown: boolean
  /** The request to which the results belong, as JSON. Empty if there are no results. */
  request: string
  /** The search text of that request. */
  text: string
  /** The books that are loaded. */
  books: FoundBook[]
  /** The number of all books and passages that were found. */
  bookCount: number
  passageCount: number
  isSearching: boolean
  hasFailed: boolean
  /** Whether the text in the search field is too short. */
  isTooShort: boolean
  /** The scroll position of the results, in px. It is restored when the user returns from a book. */
  scrollTop: number
}

type SettableField = 'isShown' | 'isSearching' | 'hasFailed' | 'isTooShort' | 'scrollTop'

/**
 * The search results in the library. They stay in the store when the search page closes. Those in the open book are in
 * `SwNavigationStore`.
 */
export const SwResultsStore = {
  state: (): State => ({
    isShown: false,
    request: '',
    text: '',
    books: [],
    bookCount: 0,
    passageCount: 0,
    isSearching: false,
    hasFailed: false,
    isTooShort: false,
    scrollTop: 0,
  }),
  getters: {
    results: (state: State): Readonly<State> => state,
  },
  mutations: {
    set(state: State, fields: Partial<Pick<State, SettableField>>): void {
      Object.assign(state, fields)
    },
    /** Replaces the results. */
    show(
      state: State,
      {
        request,
        text,
        found,
      }: { request: string; text: string; found: Omit<LibrarySearchResult, 'categories'> },
    ): void {
      Object.assign(state, {
        request,
        text,
        books: found.results,
        bookCount: found.books,
        passageCount: found.totalResults,
        scrollTop: 0,
      })
    },
    addBooks(state: State, books: FoundBook[]): void {
      state.books = [...state.books, ...books]
    },
    addPassages(
      state: State,
      { publicationId, passages }: { publicationId: string; passages: PassageWithText[] },
    ): void {
      state.books = state.books.map((book) =>
        book.publicationId === publicationId ? { ...book, passages: [...book.passages, ...passages] } : book,
      )
    },
  },
  actions: {},
}

declare module '@/core/store' {
  interface LateStoreModules {
    SwResultsStore: typeof SwResultsStore
  }
}
