import type { Context } from '@/core/configuration/Context'
import type { ReadingFont } from '@/core/configuration/ReadingFonts'
import { AppConstants } from '@/core/constants/AppConstants'
import type { HighlightMode } from '@/core/constants/materials/HighlightModes'
import type { ReadingSettingKey } from '@/core/constants/reader/ReadingSettingKeys'
import { ReadingThemes, type ReadingTheme } from '@/core/constants/reader/ReadingThemes'
import { ScrollingModes, type ScrollingMode } from '@/core/constants/reader/ScrollingModes'
import { getLogger } from '@/core/logging/Logger'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { ActionStore, ReadStore } from '@/core/store'
import { GoogleAnalyticsUtils } from '@/platform/GoogleAnalyticsUtils'
import { chooseReadingSettings, needsRtlSpacing } from '@/reader/publication/settings/chooseReadingSettings'
import {
  createReadingSettingsView,
  type ReadingSettingsView,
} from '@/reader/publication/settings/ReadingSettingsView'

/** False hides a block of the settings panel whose choice could not be stored. */
const createDisplayRules = () => ({
  fonts: true,
  fontSize: true,
  lineSpacing: true,
  themes: true,
  audioSpeed: true,
  expandedMarginNotes: true,
  expandedFootnotes: true,
  autoPlayNotes: true,
  underlineMode: true,
  googleTranslate: true,
  dictionaryMode: true,
  wikiMode: true,
  dictionaryAutoOpen: true,
  readingPositionTracking: true,
  fixedPageMode: true,
  floatingPageMode: true,
})

export type DisplayRules = ReturnType<typeof createDisplayRules>

interface State {
  /** Empty until a book's settings were built. */
  readingSettingsView: Partial<ReadingSettingsView>
  allFonts: { customs?: ReadingFont[] }
  canShowMarginNotes: boolean
  displayBlockRules: DisplayRules
  updatingSettings: ReadingSettingKey[]
}

interface SettingChange<T> {
  setting: T
  /** For a choice that has just come from another device. */
  skipSync?: boolean
}

type SyncedSettings = Pick<ReadingSettingsView, ReadingSettingKey>

interface OpenedBook {
  bookId: string
  lang: string
  audioSpeed: number
  highlightMode: HighlightMode
  scrollingMode: ScrollingMode
}

type Store = ActionStore<State>

const READER_SETTINGS = 'ReaderSettings'
const AUDIO_SETTINGS = 'AudioSettings'
const EXPANDED_NOTES_SETTINGS = 'ExpandedNotesSettings'

const {
  DEFAULT_AUDIO_SPEED,
  DEFAULT_HIGHLIGH_MOD,
  DEFAULT_SCROLLING_MOD,
  FONT_SIZE_STEP,
  LINE_SPACING_STEP,
  MAX_FONT_SIZE,
  MAX_LINE_SPACING,
  MIN_EXPANDED_MARGIN_NOTES_WIDTH,
  MIN_FONT_SIZE,
  MIN_LINE_SPACING,
  RTL_SHIFT_LINE_SPACING,
} = AppConstants

const MIN_PLAYBACK_RATE = 0.5
const MAX_PLAYBACK_RATE = 1.5

const logger = getLogger('ReadingSettingsStore')

const view =
  <K extends keyof ReadingSettingsView>(field: K) =>
  (state: State): ReadingSettingsView[K] | undefined =>
    state.readingSettingsView[field]

const setView =
  <K extends keyof ReadingSettingsView>(field: K) =>
  (state: State, value: ReadingSettingsView[K]): void => {
    state.readingSettingsView[field] = value
  }

const step =
  (field: 'fontSize' | 'lineSpacing', by: number) =>
  (state: State): void => {
    state.readingSettingsView[field] = (state.readingSettingsView[field] ?? 0) + by
  }

function getSpacingLimit(store: ReadStore, limit: number): number {
  const language = store.getters['PublicationStore/getBookLanguage'] ?? ''
  const hasRtlParagraphs = store.getters['PublicationStore/isPublicationHasRtl']
  return needsRtlSpacing({ language, hasRtlParagraphs }) ? limit + RTL_SHIFT_LINE_SPACING : limit
}

interface Write {
  group?: string
  key: string
  value: unknown
  skipSync?: boolean
  /** The block of the panel that goes when the choice can't be stored. */
  rule: keyof DisplayRules
  name: string
}

function hideBlock(store: Store, rule: keyof DisplayRules, name: string, error: unknown): void {
  logger.error(`Error while setting ${name}: ${error}`)
  store.commit('ReadingSettingsStore/changeDisplayBlockRule', { name: rule, isShown: false })
}

async function write(
  store: Store,
  { group = READER_SETTINGS, key, value, skipSync, rule, name }: Write,
): Promise<void> {
  try {
    await UnifiedSettingService.setSetting(group, key, value, skipSync)
  } catch (error) {
    hideBlock(store, rule, name, error)
  }
}

const writeFontSize = (store: Store): Promise<void> =>
  write(store, {
    key: 'fontSize',
    value: store.state.readingSettingsView.fontSize,
    rule: 'fontSize',
    name: 'font size',
  })

const writeLineSpacing = (store: Store): Promise<void> =>
  write(store, {
    key: 'lineSpacing',
    value: store.state.readingSettingsView.lineSpacing,
    rule: 'lineSpacing',
    name: 'line spacing',
  })

/** A choice that follows the user to other devices: its control rests while it is stored. */
async function writeSynced(
  store: Store,
  key: ReadingSettingKey,
  { setting, skipSync }: SettingChange<unknown>,
  onFailure: (error: unknown) => void,
): Promise<void> {
  store.commit('ReadingSettingsStore/addUpdatingSettings', key)
  try {
    await UnifiedSettingService.setSetting(READER_SETTINGS, key, setting, skipSync)
  } catch (error) {
    onFailure(error)
  } finally {
    store.commit('ReadingSettingsStore/removeUpdatingSettings', key)
  }
}

const lookupTabs = {
  dictionaryAutoOpen: { change: 'setDictionaryAutoOpen', name: 'dictionaryAutoOpen' },
  googleTranslate: { change: 'setGoogleTranslateMode', name: 'google translate' },
  dictionaryMode: { change: 'setDictionaryMode', name: 'dictionaryMode' },
  wikiMode: { change: 'setWikiMode', name: 'wikiMode' },
} as const

const switchLookupTab =
  (key: keyof typeof lookupTabs) =>
  async (store: Store, change: SettingChange<boolean>): Promise<void> => {
    store.commit(`ReadingSettingsStore/${lookupTabs[key].change}`, change.setting)
    await writeSynced(store, key, change, (error) =>
      hideBlock(store, key, `${lookupTabs[key].name} mode`, error),
    )
  }

/** How the open book is shown and heard. Every change shows at once and is stored right after. */
export const ReadingSettingsStore = {
  state: (): State => ({
    readingSettingsView: {},
    allFonts: {},
    canShowMarginNotes: true,
    displayBlockRules: createDisplayRules(),
    updatingSettings: [],
  }),
  getters: {
    getReadingSettingsView: (state: State): Partial<ReadingSettingsView> => state.readingSettingsView,
    getFontSize: view('fontSize'),
    getLineSpacing: view('lineSpacing'),
    getThemeName: view('themeName'),
    getHighlightMode: view('highlightMode'),
    getScrollingMode: view('scrollingMode'),
    getReadingPositionTracking: view('readingPositionTracking'),
    getAudioSpeedStep: view('audioSpeedStep'),
    getFontName: (state: State): string | undefined => state.readingSettingsView.font?.name,
    getExpandedNotesMode: (state: State): boolean =>
      Boolean(state.readingSettingsView.expandedNotesMode) && state.canShowMarginNotes,
    getIsMinFontSize: (state: State): boolean => state.readingSettingsView.fontSize === MIN_FONT_SIZE,
    getIsMaxFontSize: (state: State): boolean => state.readingSettingsView.fontSize === MAX_FONT_SIZE,
    getIsMinAudioSpeed: ({ readingSettingsView: { audioSpeed, minAudioSpeed } }: State): boolean =>
      audioSpeed === minAudioSpeed,
    getIsMaxAudioSpeed: ({ readingSettingsView: { audioSpeed, maxAudioSpeed } }: State): boolean =>
      audioSpeed === maxAudioSpeed,
    getIsMinLineSpacing: (state: State, store: ReadStore): boolean =>
      state.readingSettingsView.lineSpacing === getSpacingLimit(store, MIN_LINE_SPACING),
    getIsMaxLineSpacing: (state: State, store: ReadStore): boolean =>
      state.readingSettingsView.lineSpacing === getSpacingLimit(store, MAX_LINE_SPACING),
    getIsPageInDefaultScrollingMode: (state: State): boolean =>
      state.readingSettingsView.scrollingMode === ScrollingModes.EACH_PAGE,
    getPlaybackRate: ({ readingSettingsView }: State): number => {
      const { audioSpeed = DEFAULT_AUDIO_SPEED, defaultAudioSpeed = audioSpeed } = readingSettingsView
      return Math.min(Math.max(audioSpeed / defaultAudioSpeed, MIN_PLAYBACK_RATE), MAX_PLAYBACK_RATE)
    },
    getReadingSettingsStyles: ({
      readingSettingsView: { font, fontSize, lineSpacing },
    }: State): Record<string, string> =>
      font ? { 'line-height': `${lineSpacing}%`, 'font-size': `${fontSize}%`, 'font-family': font.name } : {},
    getWrappingReadingSettingsStyles: ({
      readingSettingsView: { font },
    }: State): NonNullable<ReadingFont['styles']>[] => (font ? [font.styles ?? {}] : []),
    isNightTheme: (state: State): boolean => state.readingSettingsView.themeName === ReadingThemes.NIGHT,
    getLocalStoredThemeName: (_state: State) => (): ReadingTheme =>
      (UnifiedSettingService.getSetting(READER_SETTINGS, 'readingThemeName') as ReadingTheme | undefined) ??
      ReadingThemes.LIGHT,
    getDisplayRules: (state: State): DisplayRules => state.displayBlockRules,
    getIsSettingsIsUpdating:
      (state: State) =>
      (name: ReadingSettingKey): boolean =>
        state.updatingSettings.includes(name),
  },
  mutations: {
    setReadingSettings(state: State, settings: ReadingSettingsView): void {
      state.readingSettingsView = settings
    },
    clearReadingSettings(state: State): void {
      state.displayBlockRules = createDisplayRules()
    },
    recalculateCanShowMarginNotes(state: State): void {
      state.canShowMarginNotes = innerWidth >= MIN_EXPANDED_MARGIN_NOTES_WIDTH
    },
    changeDisplayBlockRule(
      state: State,
      { name, isShown }: { name: keyof DisplayRules; isShown: boolean },
    ): void {
      state.displayBlockRules[name] = isShown
    },
    addUpdatingSettings(state: State, name: ReadingSettingKey): void {
      if (!state.updatingSettings.includes(name)) state.updatingSettings.push(name)
    },
    removeUpdatingSettings(state: State, name: ReadingSettingKey): void {
      state.updatingSettings = state.updatingSettings.filter((updating) => updating !== name)
    },
    setFonts(state: State, fonts?: State['allFonts']): void {
      state.allFonts = fonts ?? {}
    },
    setFont: setView('font'),
    setReadingThemeName: setView('themeName'),
    setAudioSpeed(state: State, { audioSpeed }: { audioSpeed: number }): void {
      state.readingSettingsView.audioSpeed = audioSpeed
    },
    setExpandedNotesMode: setView('expandedNotesMode'),
    setExpandedFootnotesMode: setView('expandedFootnotesMode'),
    setAutoPlayNotes: setView('autoPlayNotes'),
    setGoogleTranslateMode: setView('googleTranslate'),
    setDictionaryMode: setView('dictionaryMode'),
    setWikiMode: setView('wikiMode'),
    setDictionaryAutoOpen: setView('dictionaryAutoOpen'),
    setHighlightMode: setView('highlightMode'),
    setScrollingMode: setView('scrollingMode'),
    setReadingPositionTracking: setView('readingPositionTracking'),
    decreaseFontSize: step('fontSize', -FONT_SIZE_STEP),
    increaseFontSize: step('fontSize', FONT_SIZE_STEP),
    decreaseLineSpacing: step('lineSpacing', -LINE_SPACING_STEP),
    increaseLineSpacing: step('lineSpacing', LINE_SPACING_STEP),
  },
  actions: {
    async setFonts(store: Store, fonts: State['allFonts']): Promise<void> {
      store.commit('ReadingSettingsStore/setFonts', fonts)
    },
    async setBookFonts(store: Store): Promise<void> {
      const { parameters }: Context = store.getters['ContextStore/contextGetter']
      await store.dispatch('ReadingSettingsStore/setFonts', parameters.fonts)
    },
    async initReadingSettings(store: Store, { bookId, lang, ...book }: OpenedBook): Promise<void> {
      const { getters } = store
      const categories: Partial<Record<string, object>> = getters['ContextStore/getCategoriesSettings']
      const choices = chooseReadingSettings(
        {
          ...book,
          language: lang,
          hasRtlParagraphs: getters['PublicationStore/isPublicationHasRtl'],
          fonts: store.state.allFonts.customs ?? [],
          category: categories[getters['BookStore/getBookCategory'] ?? ''] ?? {},
        },
        {
          reader: (key) => UnifiedSettingService.getSetting(READER_SETTINGS, key),
          audioSpeed: UnifiedSettingService.getSetting(AUDIO_SETTINGS, bookId),
          expandedNotes: UnifiedSettingService.getSetting(EXPANDED_NOTES_SETTINGS, bookId),
        },
      )
      store.commit('ReadingSettingsStore/setReadingSettings', createReadingSettingsView(choices))
    },
    async initDefaultPublicationSettings(
      store: Store,
      {
        publicationId,
        scrollingMode = DEFAULT_SCROLLING_MOD,
      }: { publicationId?: string; scrollingMode?: ScrollingMode } = {},
    ): Promise<void> {
      await store.dispatch('ReadingSettingsStore/setBookFonts')
      const bookId = publicationId || store.getters['OpenParameterStore/getPublicationId']
      if (!bookId) {
        logger.error('Did not find publication id to set default reading settings')
        return
      }
      await store.dispatch('ReadingSettingsStore/initReadingSettings', {
        bookId,
        lang: 'en',
        audioSpeed: DEFAULT_AUDIO_SPEED,
        highlightMode: DEFAULT_HIGHLIGH_MOD,
        scrollingMode,
      })
    },
    async resetReadingSettings(store: Store): Promise<void> {
      if (store.state.readingSettingsView.isSettingsExist) {
        store.commit('ReadingSettingsStore/setExpandedNotesMode', false)
      }
    },
    async clearReadingSettings(store: Store): Promise<void> {
      store.commit('ReadingSettingsStore/clearReadingSettings')
    },
    /** A signal: after the delay in ms the reader view clears its text selection and menu. */
    async clearSelection(_store: Store, _delay?: number): Promise<void> {},

    async setFont(store: Store, font: ReadingFont): Promise<void> {
      store.commit('ReadingSettingsStore/setFont', font)
      GoogleAnalyticsUtils.trackEvent('readerSettings', 'setFont', font.name)
      await write(store, { key: 'fontName', value: font.name, rule: 'fonts', name: 'font' })
    },
    async setReadingThemeName(store: Store, themeName: ReadingTheme): Promise<void> {
      store.commit('ReadingSettingsStore/setReadingThemeName', themeName)
      GoogleAnalyticsUtils.trackEvent('readerSettings', 'setReaderTheme', themeName)
      await write(store, { key: 'readingThemeName', value: themeName, rule: 'themes', name: 'theme' })
      await store.dispatch('ContextStore/setVuetifyDarkMode', themeName === ReadingThemes.NIGHT)
    },
    async setAudioSpeed(
      store: Store,
      { bookId, audioSpeed }: { bookId: string; audioSpeed: number },
    ): Promise<void> {
      store.commit('ReadingSettingsStore/setAudioSpeed', { audioSpeed })
      GoogleAnalyticsUtils.trackEvent('readerSettings', 'setAudioSpeed', String(audioSpeed))
      const name = 'audio speed'
      await write(store, { group: AUDIO_SETTINGS, key: bookId, value: audioSpeed, rule: 'audioSpeed', name })
    },
    async setExpandedNotesMode(
      store: Store,
      { bookId, expandedNotesMode }: { bookId: string; expandedNotesMode: boolean },
    ): Promise<void> {
      store.commit('ReadingSettingsStore/setExpandedNotesMode', expandedNotesMode)
      GoogleAnalyticsUtils.trackEvent('readerSettings', 'toggleMarginNotes', expandedNotesMode ? 'On' : 'Off')
      await write(store, {
        group: EXPANDED_NOTES_SETTINGS,
        key: bookId,
        value: expandedNotesMode,
        rule: 'expandedMarginNotes',
        name: 'expanded notes mode',
      })
    },
    async setExpandedFootnotesMode(
      store: Store,
      { setting, skipSync }: SettingChange<boolean>,
    ): Promise<void> {
      store.commit('ReadingSettingsStore/setExpandedFootnotesMode', setting)
      const name = 'expanded footnotes mode'
      await write(store, {
        key: 'expandedFootnotesMode',
        value: setting,
        skipSync,
        rule: 'expandedFootnotes',
        name,
      })
    },
    async setAutoPlayNotes(store: Store, { setting, skipSync }: SettingChange<boolean>): Promise<void> {
      store.commit('ReadingSettingsStore/setAutoPlayNotes', setting)
      const name = 'auto play notes mode'
      await write(store, { key: 'autoPlayNotes', value: setting, skipSync, rule: 'autoPlayNotes', name })
    },
    async setReadingPositionTracking(store: Store, isOn: boolean): Promise<void> {
      store.commit('ReadingSettingsStore/setReadingPositionTracking', isOn)
      const rule = 'readingPositionTracking'
      await write(store, { key: rule, value: isOn, rule, name: 'reading position tracking mode' })
    },

    setGoogleTranslateMode: switchLookupTab('googleTranslate'),
    setDictionaryMode: switchLookupTab('dictionaryMode'),
    setWikiMode: switchLookupTab('wikiMode'),
    setDictionaryAutoOpen: switchLookupTab('dictionaryAutoOpen'),
    async setHighlightMode(store: Store, change: SettingChange<HighlightMode>): Promise<void> {
      store.commit('ReadingSettingsStore/setHighlightMode', change.setting)
      await writeSynced(store, 'highlightMode', change, (error) => {
        logger.error(`Error while setting highligh mode: ${error} set default ${DEFAULT_HIGHLIGH_MOD}`)
        store.commit('ReadingSettingsStore/setHighlightMode', DEFAULT_HIGHLIGH_MOD)
      })
    },
    async setScrollingMode(store: Store, change: SettingChange<ScrollingMode>): Promise<void> {
      store.commit('ReadingSettingsStore/setScrollingMode', change.setting)
      await writeSynced(store, 'scrollingMode', change, (error) => {
        logger.error(`Error while setting scrolling mode: ${error} set default ${DEFAULT_SCROLLING_MOD}`)
        store.commit('ReadingSettingsStore/setScrollingMode', DEFAULT_SCROLLING_MOD)
      })
    },

    async decreaseFontSize(store: Store): Promise<void> {
      if (store.getters['ReadingSettingsStore/getIsMinFontSize']) return
      store.commit('ReadingSettingsStore/decreaseFontSize')
      GoogleAnalyticsUtils.trackEvent('readerSettings', 'decreaseFontSize')
      await writeFontSize(store)
    },
    async increaseFontSize(store: Store): Promise<void> {
      if (store.getters['ReadingSettingsStore/getIsMaxFontSize']) return
      store.commit('ReadingSettingsStore/increaseFontSize')
      GoogleAnalyticsUtils.trackEvent('readerSettings', 'increaseFontSize')
      await writeFontSize(store)
    },
    async decreaseLineSpacing(store: Store): Promise<void> {
      if (store.getters['ReadingSettingsStore/getIsMinLineSpacing']) return
      store.commit('ReadingSettingsStore/decreaseLineSpacing')
      await writeLineSpacing(store)
    },
    async increaseLineSpacing(store: Store): Promise<void> {
      if (store.getters['ReadingSettingsStore/getIsMaxLineSpacing']) return
      store.commit('ReadingSettingsStore/increaseLineSpacing')
      await writeLineSpacing(store)
    },

    /** Choices that the user has made on another device. */
    async updateUserSettingsStorage(
      store: Store,
      { userSettings }: { userSettings: Record<string, Record<string, unknown>> },
    ): Promise<void> {
      const { TranslatorSettings, ReaderSettings } = userSettings
      if (TranslatorSettings) {
        await store.dispatch('WikiStore/setTranslatorLanguage', {
          selectedLanguage: TranslatorSettings.translationLanguage,
          skipSettingSync: true,
        })
      }
      if (ReaderSettings)
        await store.dispatch('ReadingSettingsStore/updateLocalReadingSettings', ReaderSettings)
    },
    async updateLocalReadingSettings(store: Store, settings: Partial<SyncedSettings>): Promise<void> {
      if (!store.state.readingSettingsView.isSettingsExist) return
      for (const key of Object.keys(lookupTabs) as (keyof typeof lookupTabs)[]) {
        const setting = settings[key]
        if (setting === undefined) continue
        await store.dispatch(`ReadingSettingsStore/${lookupTabs[key].change}`, { setting, skipSync: true })
      }
      const { scrollingMode, highlightMode } = settings
      if (scrollingMode) {
        await store.dispatch('ReadingSettingsStore/setScrollingMode', {
          setting: scrollingMode,
          skipSync: true,
        })
      }
      if (highlightMode) {
        await store.dispatch('ReadingSettingsStore/setHighlightMode', {
          setting: highlightMode,
          skipSync: true,
        })
      }
    },
  },
}

declare module '@/core/store' {
  interface StoreModules {
    ReadingSettingsStore: typeof ReadingSettingsStore
  }
}
