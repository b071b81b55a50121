import type { ActionStore } from '@/core/store'

type State = Record<string, never>

export const LibraryStore = {
  state: (): State => ({}),
  getters: {
    getPublicationById:
      (_state: State) =>
      (_id: string): { name: string } | undefined =>
        undefined,
  },
  mutations: {},
  actions: {
    async transformToClientData(_store: ActionStore<State>): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    LibraryStore: typeof LibraryStore
  }
}
