type State = Record<string, never>

/** What the filter of the search page holds. */
export const SwFilterStore = {
  state: (): State => ({}),
  getters: {
    getSelectedCategories: (_state: State): { originalName: string }[] => [],
  },
  mutations: {},
  actions: {},
}

declare module '@/core/store' {
  interface StoreModules {
    SwFilterStore: typeof SwFilterStore
  }
}
