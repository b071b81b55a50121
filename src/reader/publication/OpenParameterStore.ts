type State = Record<string, never>

export const OpenParameterStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {
    clearHighlight(_state: State): void {},
  },
  actions: {},
}

declare module '@/core/store' {
  interface StoreModules {
    OpenParameterStore: typeof OpenParameterStore
  }
}
