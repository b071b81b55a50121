import type { ActionStore } from '@/core/store'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

type State = Record<string, never>

interface TranslatorLanguage {
  name: string
  language: string
}

interface ExploreRequest {
  selectedLocator: InTextRangeLocator
  publicationId: string
  /** The paragraph in which the selection starts. */
  selectedPara: Element
  sentenceLanguage?: string
  translatorLanguage: TranslatorLanguage
}

export const WikiStore = {
  state: (): State => ({}),
  getters: {
    getTranslatorLanguage: (_state: State): TranslatorLanguage => ({ name: '', language: '' }),
  },
  mutations: {
    /** The text to look up. */
    setCurrentText(_state: State, _text: string): void {},
  },
  actions: {
    /** Keeps what is needed to explore the selected words in their sentence. */
    async createExploreData(_store: ActionStore<State>, _selection: ExploreRequest): Promise<void> {},
    async cancelAllRequests(_store: ActionStore<State>): Promise<void> {},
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
