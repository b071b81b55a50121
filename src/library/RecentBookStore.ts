import type { ActionStore } from '@/core/store'

type State = Record<string, never>

export const RecentBookStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {},
  actions: {
    async fillRecentBooksFromDb(_store: ActionStore<State>): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    RecentBookStore: typeof RecentBookStore
  }
}
