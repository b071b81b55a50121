import type { ActionStore } from '@/core/store'

type State = Record<string, never>

export const ReadingSettingsStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {},
  actions: {
    async resetReadingSettings(_store: ActionStore<State>): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    ReadingSettingsStore: typeof ReadingSettingsStore
  }
}
