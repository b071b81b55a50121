/**
 * Describes a store module with empty state, whose mutation `resetStore` changes nothing.
 */
type State = Record<string, never>

export const SubscriptionStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {
    resetStore(_state: State): void {},
  },
  actions: {},
}

declare module '@/core/store' {
  interface StoreModules {
    SubscriptionStore: typeof SubscriptionStore
  }
}
