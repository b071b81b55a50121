import { createFieldAccessors } from '@/core/createFieldAccessors'
import { LookupTabIds, type LookupTabId } from '@/core/constants/materials/LookupTabIds'
import { getLogger } from '@/core/logging/Logger'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { ActionStore, AppStore, ReadStore } from '@/core/readerStore'
import type { SafeMarkup } from '@/core/SafeMarkup'
import type { DocumentArrival } from '@/core/store'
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
  extractTerm,
  type ExploreData,
  type ExploreDefinition,
  type TranslatorLanguage,
  type WikiExplanation,
} from '@/dictionary/lookup/ExploreData'
import type { LookupSelection } from '@/dictionary/lookup/createExploreData'
import {
  findDefaultTranslationLanguage,
  getBookLanguage,
  getInitialTranslationLanguage,
  getSelectionLanguage,
  isTranslatorLanguage,
  LANGUAGE_SETTING,
} from '@/dictionary/lookup/translationLanguages'
import { WikiService } from '@/dictionary/WikiService'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

interface State {
  lastOpenedTabId: string
  /** The texts that the user has edited in the popup, as HTML by tab id. */
  dictionaryEditorContent: Record<string, SafeMarkup>
  supportedLanguages: TranslatorLanguage[]
  /** The language into which words are translated. Empty until it has been chosen. */
  translatorLanguage: Partial<TranslatorLanguage>
  wikiExplanation: WikiExplanation | null
  /** The translation of `currentText`. At present, no component displays it. */
  currentTranslation: string
  /** The selected text. */
  currentText: string
  /** The words of `currentText` in Latin script. They are looked up in Wikipedia. */
  currentWords: string[]
  exploreData: ExploreData
  /** The definition for `exploreData`. Empty while there is none. */
  exploreDefinition: ExploreDefinition
  /** All definitions that have been loaded, by the result of `getCacheKey`. */
  exploreDefinitionsCache: Record<string, ExploreDefinition>
  isTranslateLanguageUpdating: boolean
}

type Store = ActionStore<State>

const ENGLISH_ARTICLES = ['a', 'an', 'the']
const MAX_WIKI_WORDS = 3
const ONLINE_LISTENER_ID = 'translatorLanguages'

const logger = getLogger('WikiStore')
const { read, write } = createFieldAccessors<State>()
const beginTranslation = createRequestTracker()
const beginWikiRequest = createRequestTracker()
const beginExploreData = createRequestTracker()
/** Resolves when the store has the explore data of the newest selection. */
let exploreDataTask: Promise<void> | undefined

/**
 * Returns the words to look up in Wikipedia, without diacritics. If there are only one or two words, articles are left
 * out: "the cat" becomes "cat", but "The Cat Sat" stays as it is.
 */
function getWikiWords(text: string): string[] {
  const words = splitByWords(text).map(replaceLatinDiacritic)
  if (words.length > 2) return words
  return words.filter((word) => !ENGLISH_ARTICLES.includes(word.toLowerCase()))
}

/** Two lookups with the same key have the same definition. */
const getCacheKey = ({ term, publicationId, selectedLocator, translatorLanguage }: ExploreData): string =>
  [term, publicationId, selectedLocator?.serialize() ?? '', translatorLanguage.name].join('_')

/** Repeats the failed request for the translation languages when the application is online again. */
function loadLanguagesWhenOnline(store: Store): void {
  const notifyFn = (isOnline: boolean): void => {
    if (!isOnline || store.state.supportedLanguages.length) return
    void store.dispatch('WikiStore/initTranslatorLanguages')
  }
  OnlineStatusMonitor.register({ id: ONLINE_LISTENER_ID, notifyFn })
}

/** The server escapes the quotation marks in translations. */
const decodeQuotes = (text: string): string => text.replace(/&#39;/g, "'").replace(/&quot;/g, '"')

/**
 * Definitions, Wikipedia articles and translations of the selected text. They come from the server; `DictionaryStore`
 * looks up words in downloaded dictionaries. When the user selects text, the reader passes it on with `setCurrentText`
 * and `createExploreData`. The dictionary popup then loads the definition with `processExploreData` and the article
 * with `addWikiExplanation`. The translation popup uses `addTranslation`.
 */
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
    /** The definition as the dictionary popup displays it. */
    currentExploreDefinitionComponentView: (state: State): DefinitionView =>
      createDefinitionView(state.exploreDefinition, state.exploreData.translatorLanguage.language),
    /** The definition as HTML, from which the user can create a note. */
    currentExploreDefinitionEditView: (_state: State, store: ReadStore): string =>
      createDefinitionNote(store.getters['WikiStore/currentExploreDefinitionComponentView']),
    /** Despite its name, a single article. An empty object while there is none. */
    wikiExplanations: (state: State): Partial<WikiExplanation> => state.wikiExplanation ?? {},
    /** The term to look up in Wikipedia. */
    termForExplanation: (state: State): string => state.currentWords.join(' '),
    isValidWordsForWikiTerm: ({ currentWords }: State): boolean =>
      currentWords.length > 0 && currentWords.length <= MAX_WIKI_WORDS,
    /** The enabled tabs that can have a result: definitions exist for one word, articles for up to three. */
    answeringTabIds: ({ currentText }: State, store: ReadStore): LookupTabId[] => {
      const { dictionaryMode, wikiMode } = store.getters['ReadingSettingsStore/getReadingSettingsView']
      // This includes words in other scripts, which `isValidWordsForWikiTerm` does not count.
      const wordCount = currentText.split(/\s+/).filter(Boolean).length
      const canHaveArticle = wordCount <= MAX_WIKI_WORDS && store.getters['WikiStore/isValidWordsForWikiTerm']
      return [
        ...(dictionaryMode && wordCount === 1 ? [LookupTabIds.EXPLORE] : []),
        ...(wikiMode && canHaveArticle ? [LookupTabIds.WIKI] : []),
      ]
    },
    getTranslatorLanguage: read('translatorLanguage'),
    getSupportedLanguages: read('supportedLanguages'),
    /** All languages except that of the open book. */
    translatorLanguages: (state: State, store: ReadStore): TranslatorLanguage[] =>
      state.supportedLanguages.filter(({ language }) => language !== getBookLanguage(store)),
    /** The code of the language into which words are translated. It is English until another one has been chosen. */
    defaultLanguage: (state: State): string => state.translatorLanguage.language || 'en',
    isTranslateLanguageUpdating: read('isTranslateLanguageUpdating'),
    getCurrentTranslation: read('currentTranslation'),
    getLastOpenedDictionaryTabId: read('lastOpenedTabId'),
    getEditorContentById:
      (state: State) =>
      (id: string): SafeMarkup | null =>
        state.dictionaryEditorContent[id] ?? null,
  },
  mutations: {
    /** Also removes the article, because it belongs to the previous text. */
    setCurrentText(state: State, text: string): void {
      state.wikiExplanation = null
      state.currentText = text
      state.currentWords = getWikiWords(text)
    },
    setLastOpenedTabId: write('lastOpenedTabId'),
    /** Changes the language only for the selected words. `updateTranslateSetting` changes it for the next ones. */
    setTranslatorLanguageForExploreData(state: State, translatorLanguage: Partial<TranslatorLanguage>): void {
      state.exploreData = { ...state.exploreData, translatorLanguage }
    },
    /** Sets the languages from which the user can choose. */
    setTranslatorLanguages: write('supportedLanguages'),
    updateTranslateSetting: write('translatorLanguage'),
    setWikiExplanation: write('wikiExplanation'),
    /** Also removes the definition, because it belongs to the previous selection. */
    setExploreData(state: State, data: ExploreData): void {
      state.exploreData = data
      state.exploreDefinition = {}
    },
    setExploreDefinition: write('exploreDefinition'),
    /** Caches a definition. `setExploreDefinition` shows it. */
    addExploreDefinition(
      state: State,
      { key, definition }: { key: string; definition: ExploreDefinition },
    ): void {
      state.exploreDefinitionsCache[key] = definition
    },
    setTranslation: write('currentTranslation'),
    setIsTranslateLanguageUpdating: write('isTranslateLanguageUpdating'),
    changeEditorContent(state: State, { id, content }: { id: string; content: SafeMarkup }): void {
      state.dictionaryEditorContent = { ...state.dictionaryEditorContent, [id]: content }
    },
    resetEditorContent(state: State): void {
      state.dictionaryEditorContent = {}
    },
  },
  actions: {
    /**
     * Loads the languages and chooses the one for translations. It is not saved, because only a choice of the user
     * should reach their other devices.
     */
    async initTranslatorLanguages(store: Store): Promise<void> {
      const languages = await WikiService.getTranslatorLanguages()
      if (languages.length) store.commit('WikiStore/setTranslatorLanguages', languages)
      else loadLanguagesWhenOnline(store)
      store.commit('WikiStore/updateTranslateSetting', getInitialTranslationLanguage(store))
    },

    /** Clears the explore data first, so that the previous selection is not looked up while the new data is created. */
    async createExploreData(store: Store, selection: LookupSelection): Promise<void> {
      const isNewest = beginExploreData()
      store.commit('WikiStore/setExploreData', createEmptyExploreData())
      exploreDataTask = import('@/dictionary/lookup/createExploreData')
        .then(({ createExploreData }) => {
          if (isNewest()) store.commit('WikiStore/setExploreData', createExploreData(store, selection))
        })
        .catch((error) => logger.warn(`The selected words cannot be looked up: ${error}`))
      await exploreDataTask
    },
    /** Waits for `createExploreData`. The dictionary popup can open before it has finished. */
    async awaitExploreData(_store: Store): Promise<void> {
      await exploreDataTask
    },
    /** Loads a definition and caches it. Shows it unless the user has selected other words in the meantime. */
    async processExploreData(store: Store, data: ExploreData): Promise<void> {
      const key = getCacheKey(data)
      const isCurrent = (): boolean => getCacheKey(store.state.exploreData) === key
      const cached = store.state.exploreDefinitionsCache[key]
      if (cached) return store.commit('WikiStore/setExploreDefinition', cached)
      store.commit('WikiStore/setExploreDefinition', {})
      const definition = await WikiService.getExploreDefinition(data)
      if (!definition || isDefinitionEmpty(definition)) return
      store.commit('WikiStore/addExploreDefinition', { key, definition })
      if (isCurrent()) store.commit('WikiStore/setExploreDefinition', definition)
    },

    /** Loads the Wikipedia article for a term. Until it arrives, the article has no text. */
    async addWikiExplanation(store: Store, term: string): Promise<void> {
      const isNewest = beginWikiRequest()
      const explanation = { term, wikiUrl: '', fullExplanation: '' }
      store.commit('WikiStore/setWikiExplanation', explanation)
      const items = await WikiService.getWikiExplanation(term)
      // Of the items in the response, only the last one counts. Without articles, the server may not send a list.
      const item = Array.isArray(items) ? items.at(-1) : undefined
      if (!item?.extract || !isNewest()) return
      const fullExplanation = removeFormulas(item.extract)
      store.commit('WikiStore/setWikiExplanation', { term, wikiUrl: item.wikiUrl ?? '', fullExplanation })
    },
    async removeWikiExplanation(store: Store): Promise<void> {
      store.commit('WikiStore/setWikiExplanation', null)
    },

    /** Saves the language that the user has chosen, and translates the selected text into it if there is one. */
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
    /** Translates the selected text, if there is one. If that fails, uses the text itself as its translation. */
    async translateSelection(store: Store, targetLang: string): Promise<void> {
      const isNewest = beginTranslation()
      const term = extractTerm(store.state.currentText)
      const sourceLang = getSelectionLanguage(store)
      if (!sourceLang) return
      const response = await WikiService.getTranslation(term, targetLang, sourceLang)
      if (!isNewest()) return
      const text = response?.translations?.[0]?.translatedText
      if (!text) logger.warn('no data in translation response')
      store.commit('WikiStore/setTranslation', text ? decodeQuotes(text) : term)
    },
    /**
     * Saves and applies a translation language. Ignores invalid values, which settings from other devices can contain.
     */
    async setTranslatorLanguage(
      store: Store,
      { selectedLanguage, skipSettingSync = false }: { selectedLanguage: unknown; skipSettingSync?: boolean },
    ): Promise<void> {
      if (!isTranslatorLanguage(selectedLanguage)) return
      const { language, name } = selectedLanguage
      await UnifiedSettingService.setSetting(...LANGUAGE_SETTING, { language, name }, skipSettingSync)
      store.commit('WikiStore/updateTranslateSetting', { language, name })
    },

    async changeEditorContent(store: Store, edited: { id: string; content: SafeMarkup }): Promise<void> {
      store.commit('WikiStore/changeEditorContent', edited)
    },
    async resetEditorContent(store: Store): Promise<void> {
      store.commit('WikiStore/resetEditorContent')
    },
    /** Does nothing: a response that arrives after its words were deselected is ignored anyway. */
    async cancelAllRequests(_store: Store): Promise<void> {},
  },
  /** Applies the language that the user has chosen on another device. */
  async onDocuments(store: AppStore, { documents }: DocumentArrival): Promise<void> {
    const settings = findDocument(documents, 'userSettings')?.userSettings ?? {}
    const { TranslatorSettings } = UnifiedSettingService.getCurrentValues(settings)
    const selectedLanguage = TranslatorSettings?.translationLanguage
    await store.dispatch('WikiStore/setTranslatorLanguage', { selectedLanguage, skipSettingSync: true })
  },
  /** Replaces the language that the user has chosen, because it does not apply to the next user. */
  onSignOut(store: AppStore): void {
    store.commit('WikiStore/updateTranslateSetting', findDefaultTranslationLanguage(store))
  },
  /** Preloads a module, so that it does not have to be loaded when the user selects text for the first time. */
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
