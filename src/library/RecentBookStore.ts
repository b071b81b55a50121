import type { ActionStore } from '@/core/store'
import type { PublicationMeta } from '@/library/records/PublicationMeta'

type State = Record<string, never>

export const RecentBookStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {
    actualizeRecentBookItem(
      _state: State,
      _payload: { publicationId: string; meta: PublicationMeta },
    ): void {},
  },
  actions: {
    async fillRecentBooksFromDb(_store: ActionStore<State>): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    RecentBookStore: typeof RecentBookStore
  }
}
