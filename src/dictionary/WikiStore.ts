import type { ActionStore } from '@/core/store'

type State = Record<string, never>

export const WikiStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {},
  actions: {
    async initTranslatorLanguages(_store: ActionStore<State>): Promise<void> {},
    async setTranslatorLanguage(
      _store: ActionStore<State>,
      _language: { selectedLanguage: unknown; skipSettingSync?: boolean },
    ): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    WikiStore: typeof WikiStore
  }
}
