import type { ActionStore } from '@/core/store'

type State = Record<string, never>

export const ZoomStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {},
  actions: {
    async init(_store: ActionStore<State>): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    ZoomStore: typeof ZoomStore
  }
}
