import type { SearchPassage, SearchQuery } from '@/search/SearchPassage'

interface State {
  passages: SearchPassage[]
  query: SearchQuery | null
  /** The id of the passage that was opened last. */
  docId: string
}

/**
 * The search results in the open book, in the order of the server. `SearchNavigation` can sort them, and stores the
 * list through which the user steps in `BookStore`.
 */
export const SwNavigationStore = {
  state: (): State => ({ passages: [], query: null, docId: '' }),
  getters: {
    getNavigationList: (state: State): SearchPassage[] => state.passages,
    getNavigationIndex: (state: State): number =>
      Math.max(
        state.passages.findIndex(({ docId }) => docId === state.docId),
        0,
      ),
    getTotalDocsCount: (state: State): number => state.passages.length,
    getNavigationQuery: (state: State): SearchQuery | null => state.query,
  },
  mutations: {
    setNavigation(state: State, navigation: Pick<State, 'passages' | 'query'>): void {
      Object.assign(state, navigation)
    },
    setDocId(state: State, docId: string): void {
      state.docId = docId
    },
  },
  actions: {},
}

declare module '@/core/store' {
  interface StoreModules {
    SwNavigationStore: typeof SwNavigationStore
  }
}
