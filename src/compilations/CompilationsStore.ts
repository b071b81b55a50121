import type { ActionStore } from '@/core/store'

type State = Record<string, never>

export const CompilationsStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {},
  actions: {
    async removeSelection(
      _store: ActionStore<State>,
      _selection: { compilationId: string; paraId: string },
    ): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    CompilationsStore: typeof CompilationsStore
  }
}
