import type { ActionStore, AppStore } from '@/core/store'

interface State {
  recentScrollPosition: Record<string, number>
}

/**
 * Where the user left each list page; the key is the page's address with its query. A row in the page has its
 * name behind that, and the number of its first item for a place.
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
