import { createFieldAccessors } from '@/core/createFieldAccessors'
import { LookupTabIds, type LookupTabId } from '@/core/constants/materials/LookupTabIds'
import { getLogger } from '@/core/logging/Logger'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { ActionStore, AppStore, ReadStore } from '@/core/readerStore'
import { hasStoreModule, type DocumentArrival } from '@/core/store'
import { replaceLatinDiacritic } from '@/core/text/replaceLatinDiacritic'
import { splitByWords } from '@/core/text/splitByWords'
import { createRequestTracker } from '@/core/utilities/createRequestTracker'
import { whenPageIdle } from '@/core/utilities/whenPageIdle'
import { findDocument } from '@/data/documents/findDocument'
import { removeFormulas } from '@/dictionary/lookup/removeFormulas'
import {
  createDefinitionNote,
  createDefinitionView,
  type DefinitionView,
} from '@/dictionary/lookup/DefinitionView'
import {
  createEmptyExploreData,
  isDefinitionEmpty,
  toTerm,
  type ExploreData,
  type ExploreDefinition,
  type TranslatorLanguage,
  type WikiExplanation,
} from '@/dictionary/lookup/ExploreData'
import type { LookupSelection } from '@/dictionary/lookup/createExploreData'
import { WikiService } from '@/dictionary/WikiService'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

interface State {
  lastOpenedTabId: string
  /** What the reader has written into the tabs, by their ids. */
  dictionaryEditorContent: Record<string, string>
  supportedLanguages: TranslatorLanguage[]
  translatorLanguage: Partial<TranslatorLanguage>
  wikiExplanation: WikiExplanation | null
  currentTranslation: string
  currentText: string
  currentWords: string[]
  exploreData: ExploreData
  exploreDefinition: ExploreDefinition
  exploreDefinitionsCache: Record<string, ExploreDefinition>
  isTranslateLanguageUpdating: boolean
}

type Store = ActionStore<State>

const SETTINGS = ['TranslatorSettings', 'translationLanguage'] as const
const ARTICLES = ['a', 'an', 'the']
const LONGEST_WIKI_TERM = 3
const ONLINE_LISTENER = 'translatorLanguages'

const logger = getLogger('WikiStore')
const { read, write } = createFieldAccessors<State>()
const beginTranslation = createRequestTracker()
const beginWikiRequest = createRequestTracker()
const beginDescription = createRequestTracker()
/** Ends when the selected words are known. */
let description: Promise<void> | undefined

const isLanguage = (value: unknown): value is TranslatorLanguage => {
  const { language, name } = (value ?? {}) as Partial<TranslatorLanguage>
  return typeof language === 'string' && language !== '' && typeof name === 'string'
}

/** Articles count only in a longer text. */
function findWords(text: string): string[] {
  const words = splitByWords(text)
  const plain = words.every((word) => /^\d+$/.test(word)) ? words : words.map(replaceLatinDiacritic)
  return plain.length < 3 ? plain.filter((word) => !ARTICLES.includes(word.toLowerCase())) : plain
}

/** "" while no book was opened. */
const getBookLanguage = (store: ReadStore): string => store.getters['BookStore/getBookLanguage'] ?? ''

const getCacheKey = ({ term, publicationId, selectedLocator, translatorLanguage }: ExploreData): string =>
  [term, publicationId, selectedLocator?.serialize() ?? '', translatorLanguage.name].join('_')

/** English, or else that of the interface. */
function findDefaultLanguage({ getters }: ReadStore): Partial<TranslatorLanguage> {
  const find = (code: string) =>
    getters['WikiStore/getSupportedLanguages'].find(({ language }) => language === code)
  const english = getBookLanguage({ getters }) === 'en' ? undefined : find('en')
  return english ?? find(getters['ContextStore/getSystemLanguage']) ?? {}
}

function chooseLanguage(store: Store): Partial<TranslatorLanguage> {
  const saved = UnifiedSettingService.getSetting(...SETTINGS)
  return isLanguage(saved) && saved.language !== getBookLanguage(store) ? saved : findDefaultLanguage(store)
}

/** The language of the paragraph in which the selection begins; nothing without a selection. */
function getSelectionLanguage(store: AppStore): string | undefined {
  if (!hasStoreModule(store, 'MaterialsStore')) return undefined
  const place = store.getters['MaterialsStore/getSelectedLocator']?.startLocator
  const paraId = place && 'paragraphId' in place ? String(place.paragraphId) : undefined
  if (!paraId) {
    logger.warn(`No paraId in translation: ${paraId}`)
    return undefined
  }
  return store.getters['BookStore/getParaLanguage'](paraId) || getBookLanguage(store)
}

const decodeQuotes = (text: string): string => text.replace(/&#39;/g, "'").replace(/&quot;/g, '"')

/** What words of the book mean, and the language into which they are translated. */
export const WikiStore = {
  state: (): State => ({
    lastOpenedTabId: LookupTabIds.EXPLORE,
    dictionaryEditorContent: {},
    supportedLanguages: [],
    translatorLanguage: {},
    wikiExplanation: null,
    currentTranslation: '',
    currentText: '',
    currentWords: [],
    exploreData: createEmptyExploreData(),
    exploreDefinition: {},
    exploreDefinitionsCache: {},
    isTranslateLanguageUpdating: false,
  }),
  getters: {
    dataForExplore: read('exploreData'),
    currentExploreDefinition: read('exploreDefinition'),
    isExploreDefinitionEmpty: (state: State): boolean => isDefinitionEmpty(state.exploreDefinition),
    currentExploreDefinitionComponentView: (state: State): DefinitionView =>
      createDefinitionView(state.exploreDefinition, state.exploreData.translatorLanguage.language),
    currentExploreDefinitionEditView: (_state: State, store: ReadStore): string =>
      createDefinitionNote(store.getters['WikiStore/currentExploreDefinitionComponentView']),
    wikiExplanations: (state: State): Partial<WikiExplanation> => state.wikiExplanation ?? {},
    termForExplanation: (state: State): string => state.currentWords.join(' '),
    isValidWordsForWikiTerm: ({ currentWords }: State): boolean =>
      currentWords.length > 0 && currentWords.length <= LONGEST_WIKI_TERM,
    /** The tabs that are on and know something about so many words. */
    answeringTabIds: ({ currentText }: State, store: ReadStore): LookupTabId[] => {
      const { dictionaryMode, wikiMode } = store.getters['ReadingSettingsStore/getReadingSettingsView']
      const count = currentText.split(/\s+/).filter(Boolean).length
      const isInWiki = count <= LONGEST_WIKI_TERM && store.getters['WikiStore/isValidWordsForWikiTerm']
      return [
        ...(dictionaryMode && count === 1 ? [LookupTabIds.EXPLORE] : []),
        ...(wikiMode && isInWiki ? [LookupTabIds.WIKI] : []),
      ]
    },
    getTranslatorLanguage: read('translatorLanguage'),
    getSupportedLanguages: read('supportedLanguages'),
    /** Nobody needs a translation into the language that he reads. */
    translatorLanguages: (state: State, store: ReadStore): TranslatorLanguage[] =>
      state.supportedLanguages.filter(({ language }) => language !== getBookLanguage(store)),
    defaultLanguage: (state: State): string => state.translatorLanguage.language || 'en',
    isTranslateLanguageUpdating: read('isTranslateLanguageUpdating'),
    getCurrentTranslation: read('currentTranslation'),
    getLastOpenedDictionaryTabId: read('lastOpenedTabId'),
    getEditorContentById:
      (state: State) =>
      (id: string): string | null =>
        state.dictionaryEditorContent[id] ?? null,
  },
  mutations: {
    /** What was found for other words is no answer for these; the same holds below. */
    setCurrentText(state: State, text: string): void {
      state.wikiExplanation = null
      state.currentText = text
      state.currentWords = findWords(text)
    },
    setLastOpenedTabId: write('lastOpenedTabId'),
    setTranslatorLanguageForExploreData(state: State, translatorLanguage: Partial<TranslatorLanguage>): void {
      state.exploreData = { ...state.exploreData, translatorLanguage }
    },
    setTranslatorLanguages: write('supportedLanguages'),
    updateTranslateSetting: write('translatorLanguage'),
    setWikiExplanation: write('wikiExplanation'),
    setExploreData(state: State, data: ExploreData): void {
      state.exploreData = data
      state.exploreDefinition = {}
    },
    setExploreDefinition: write('exploreDefinition'),
    addExploreDefinition(
      state: State,
      { key, definition }: { key: string; definition: ExploreDefinition },
    ): void {
      state.exploreDefinitionsCache[key] = definition
    },
    setTranslation: write('currentTranslation'),
    setIsTranslateLanguageUpdating: write('isTranslateLanguageUpdating'),
    changeEditorContent(state: State, { id, content }: { id: string; content: string }): void {
      state.dictionaryEditorContent = { ...state.dictionaryEditorContent, [id]: content }
    },
    resetEditorContent(state: State): void {
      state.dictionaryEditorContent = {}
    },
  },
  actions: {
    /** The choice is the device's own until the reader makes one. */
    async initTranslatorLanguages(store: Store): Promise<void> {
      const languages = await WikiService.getTranslatorLanguages()
      if (languages.length) store.commit('WikiStore/setTranslatorLanguages', languages)
      else {
        const notifyFn = (isOnline: boolean): void => {
          if (!isOnline || store.state.supportedLanguages.length) return
          void store.dispatch('WikiStore/initTranslatorLanguages')
        }
        OnlineStatusMonitor.register({ id: ONLINE_LISTENER, notifyFn })
      }
      store.commit('WikiStore/updateTranslateSetting', chooseLanguage(store))
    },

    /** Nothing of the words before stays while the new ones are read. */
    async createExploreData(store: Store, selection: LookupSelection): Promise<void> {
      const isNewest = beginDescription()
      store.commit('WikiStore/setExploreData', createEmptyExploreData())
      description = import('@/dictionary/lookup/createExploreData')
        .then(({ createExploreData }) => {
          if (isNewest()) store.commit('WikiStore/setExploreData', createExploreData(store, selection))
        })
        .catch((error) => logger.warn(`The selected words cannot be looked up: ${error}`))
      await description
    },
    /** A quick look-up waits until the selected words are read. */
    async awaitExploreData(_store: Store): Promise<void> {
      await description
    },
    /** An answer is kept for its own question, and shown only while that is the present one. */
    async processExploreData(store: Store, data: ExploreData): Promise<void> {
      const key = getCacheKey(data)
      const isCurrent = (): boolean => getCacheKey(store.state.exploreData) === key
      const kept = store.state.exploreDefinitionsCache[key]
      if (kept) return store.commit('WikiStore/setExploreDefinition', kept)
      store.commit('WikiStore/setExploreDefinition', {})
      const definition = await WikiService.getExploreDefinition(data)
      if (!definition) return
      store.commit('WikiStore/addExploreDefinition', { key, definition })
      if (isCurrent()) store.commit('WikiStore/setExploreDefinition', definition)
    },

    async addWikiExplanation(store: Store, term: string): Promise<void> {
      const isWanted = beginWikiRequest()
      const explanation = { term, wikiUrl: '', fullExplanation: '' }
      store.commit('WikiStore/setWikiExplanation', explanation)
      const item = (await WikiService.getWikiExplanation(term))?.at(-1)
      if (!item?.extract || !isWanted()) return
      const fullExplanation = removeFormulas(item.extract)
      store.commit('WikiStore/setWikiExplanation', { term, wikiUrl: item.wikiUrl ?? '', fullExplanation })
    },
    async removeWikiExplanation(store: Store): Promise<void> {
      store.commit('WikiStore/setWikiExplanation', null)
    },

    /** The reader's own choice of a language, and the translation of what is selected. */
    async addTranslation(
      store: Store,
      { targetLang, skipSync = false }: { targetLang?: string; skipSync?: boolean } = {},
    ): Promise<void> {
      const code = targetLang ?? store.getters['WikiStore/defaultLanguage']
      const selectedLanguage = store.state.supportedLanguages.find(({ language }) => language === code)
      if (!selectedLanguage) return logger.warn(`no language found for translation targetLang:${code}`)
      store.commit('WikiStore/setIsTranslateLanguageUpdating', true)
      try {
        const skipSettingSync = skipSync || store.getters['ContextStore/isBlogApp']
        await store.dispatch('WikiStore/setTranslatorLanguage', { selectedLanguage, skipSettingSync })
      } finally {
        store.commit('WikiStore/setIsTranslateLanguageUpdating', false)
      }
      await store.dispatch('WikiStore/translateSelection', code)
    },
    async translateSelection(store: Store, targetLang: string): Promise<void> {
      const isNewest = beginTranslation()
      const term = toTerm(store.state.currentText)
      const sourceLang = getSelectionLanguage(store)
      if (!sourceLang) return
      const answer = await WikiService.getTranslation(term, targetLang, sourceLang)
      if (!isNewest()) return
      const text = answer?.translations?.[0]?.translatedText
      if (!text) logger.warn('no data in translation response')
      store.commit('WikiStore/setTranslation', text ? decodeQuotes(text) : term)
    },
    /** What another device brings may be anything. */
    async setTranslatorLanguage(
      store: Store,
      { selectedLanguage, skipSettingSync = false }: { selectedLanguage: unknown; skipSettingSync?: boolean },
    ): Promise<void> {
      if (!isLanguage(selectedLanguage)) return
      const { language, name } = selectedLanguage
      await UnifiedSettingService.setSetting(...SETTINGS, { language, name }, skipSettingSync)
      store.commit('WikiStore/updateTranslateSetting', { language, name })
    },

    async changeEditorContent(store: Store, edited: { id: string; content: string }): Promise<void> {
      store.commit('WikiStore/changeEditorContent', edited)
    },
    async resetEditorContent(store: Store): Promise<void> {
      store.commit('WikiStore/resetEditorContent')
    },
    /** Late answers are known by their questions, so nothing needs to be stopped. */
    async cancelAllRequests(_store: Store): Promise<void> {},
  },
  /** The next book is translated into the language that was chosen elsewhere. */
  async onDocuments(store: AppStore, { documents }: DocumentArrival): Promise<void> {
    const settings = findDocument(documents, 'userSettings')?.userSettings ?? {}
    const { TranslatorSettings } = UnifiedSettingService.getCurrentValues(settings)
    const selectedLanguage = TranslatorSettings?.translationLanguage
    await store.dispatch('WikiStore/setTranslatorLanguage', { selectedLanguage, skipSettingSync: true })
  },
  /** The next reader has not chosen the language of this one. */
  onSignOut(store: AppStore): void {
    store.commit('WikiStore/updateTranslateSetting', findDefaultLanguage(store))
  },
  /** Comes with the reader: the first selection must not wait for it. */
  onReaderReset(): void {
    void whenPageIdle()
      .then(() => import('@/dictionary/lookup/createExploreData'))
      .catch(() => undefined)
  },
}

declare module '@/core/store' {
  interface StoreModules {
    WikiStore: typeof WikiStore
  }
}
