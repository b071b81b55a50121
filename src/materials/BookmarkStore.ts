import type { ActionStore } from '@/core/store'

type State = Record<string, never>

export const BookmarkStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {},
  actions: {
    async injectBookmarkStyles(
      _store: ActionStore<State>,
      _target: { styleContainer: Element; bookId: string },
    ): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    BookmarkStore: typeof BookmarkStore
  }
}
