import type { FoundBook, LibrarySearchResult, PassageWithText } from '@/search/element/FoundBook'

interface State {
  /** Somebody looks at the results. */
  isShown: boolean
  /** What the results answer; empty before the first. */
  request: string
  text: string
  books: FoundBook[]
  bookCount: number
  passageCount: number
  isSearching: boolean
  hasFailed: boolean
  /** What was typed is too short to search for. */
  isTooShort: boolean
  /** In px, to which one comes back from a book. */
  scrollTop: number
}

type Field = 'isShown' | 'isSearching' | 'hasFailed' | 'isTooShort' | 'scrollTop'

/** What was found in the library. It outlives the search page, and comes with the code of the search. */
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
    set(state: State, fields: Partial<Pick<State, Field>>): void {
      Object.assign(state, fields)
    },
    /** In place of earlier results. */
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
