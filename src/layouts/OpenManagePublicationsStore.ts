import type { ActionStore, AppStore } from '@/core/store'

interface State {
  recentScrollPosition: Record<string, number>
}

/**
 * The scroll positions of the library's pages in px, by the path and query of the page. For a row of books, the key
 * also contains the name of the row, and the position is the index of the first visible book.
 */
export const OpenManagePublicationsStore = {
  state: (): State => ({ recentScrollPosition: {} }),
  getters: {
    getRecentScrollPosition:
      (state: State) =>
      (key: string): number =>
        state.recentScrollPosition[key] ?? 0,
  },
  mutations: {
    setRecentScrollPosition(state: State, { key, position }: { key: string; position: number }): void {
      state.recentScrollPosition[key] = position
    },
    resetRecentScrollPosition(state: State): void {
      state.recentScrollPosition = {}
    },
  },
  actions: {
    async reset(store: ActionStore<State>): Promise<void> {
      store.commit('OpenManagePublicationsStore/resetRecentScrollPosition')
    },
  },

  onSignOut: (store: AppStore): Promise<void> => store.dispatch('OpenManagePublicationsStore/reset'),
}

declare module '@/core/store' {
  interface StoreModules {
    OpenManagePublicationsStore: typeof OpenManagePublicationsStore
  }
}
