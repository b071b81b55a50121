/*
 * Applies the reader's settings to the open book and saves what the user changes. Opening a book
 * combines the saved values with defaults from the configuration and the book into one view, which
 * the getters read. A setter commits its change and then passes it to a helper that saves it.
 * Settings from other devices enter through `onDocuments` and run through the same setters, but
 * with `skipSync`, so that they are not sent back. Fonts have to be in the state before a book is
 * opened, because `initReadingSettings` takes them from there.
 */
import type { Context } from '@/core/configuration/Context'
import type { ReadingFont } from '@/core/configuration/ReadingFonts'
import { AppConstants } from '@/core/constants/AppConstants'
import type { HighlightMode } from '@/core/constants/materials/HighlightModes'
import type { ReadingSettingKey } from '@/core/constants/reader/ReadingSettingKeys'
import { ReadingThemes, type ReadingTheme } from '@/core/constants/reader/ReadingThemes'
import type { ScrollingMode } from '@/core/constants/reader/ScrollingModes'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore } from '@/core/readerStore'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { DocumentArrival } from '@/core/store'
import { findDocument } from '@/data/documents/findDocument'
import { GoogleAnalyticsUtils } from '@/platform/analytics/GoogleAnalyticsUtils'
import { resolveReadingSettings } from '@/reader/publication/settings/resolveReadingSettings'
import {
  createReadingSettingsState,
  type ReadingSettingsState,
} from '@/reader/publication/settings/ReadingSettingsState'
import {
  createReadingSettingsView,
  type ReadingSettingsView,
} from '@/reader/publication/settings/ReadingSettingsView'
import { settingGetters } from '@/reader/publication/settings/settingGetters'
import { settingMutations } from '@/reader/publication/settings/settingMutations'
import {
  dictionarySettings,
  READER_SETTINGS,
  createDictionarySettingAction,
  saveSetting,
  saveFontSize,
  saveLineSpacing,
  saveSyncedSetting,
  type SettingChange,
} from '@/reader/publication/settings/saveSettings'

/**
 * The values that can arrive from another device. A document may contain just some of them, so
 * they are handled as a `Partial`.
 */
type SyncedSettings = Pick<ReadingSettingsView, ReadingSettingKey>

/**
 * What the caller knows about the book. The speed and the two modes are only defaults: a speed
 * saved for this book replaces `audioSpeed`, and configured default modes have priority over the
 * modes given here.
 */
interface OpenedBook {
  bookId: string
  lang: string
  audioSpeed: number
  highlightMode: HighlightMode
  scrollingMode: ScrollingMode
}

type Store = ActionStore<ReadingSettingsState>

/** The keys in these two setting groups are the ids of books. */
const AUDIO_SETTINGS = 'AudioSettings'
const EXPANDED_NOTES_SETTINGS = 'ExpandedNotesSettings'

/**
 * The two modes are used twice: as starting values in `initDefaultPublicationSettings`, and as the
 * fallback when a mode cannot be saved.
 */
const { DEFAULT_AUDIO_SPEED, DEFAULT_HIGHLIGH_MOD, DEFAULT_SCROLLING_MOD } = AppConstants

const logger = getLogger('ReadingSettingsStore')

/** The settings of the open book, such as font, theme and audio speed. Changes are applied first, then saved. */
export const ReadingSettingsStore = {
  state: createReadingSettingsState,
  getters: settingGetters,
  mutations: settingMutations,
  actions: {
    // Does not resolve the font of the open book again. The `customs` list is read the next time
    // `initReadingSettings` runs.
    async setFonts(store: Store, fonts: ReadingSettingsState['allFonts']): Promise<void> {
      store.commit('ReadingSettingsStore/setFonts', fonts)
    },
    /** Sets the fonts from the configuration. */
    async setBookFonts(store: Store): Promise<void> {
      const { parameters }: Context = store.getters['ContextStore/contextGetter']
      await store.dispatch('ReadingSettingsStore/setFonts', parameters.fonts)
    },
    /**
     * Applies the saved settings to the open book. Settings that were never saved have the default values for this
     * book.
     */
    async initReadingSettings(store: Store, { bookId, lang, ...book }: OpenedBook): Promise<void> {
      const { getters } = store
      const categories: Partial<Record<string, object>> = getters['ContextStore/getCategoriesSettings']
      // The first argument describes the book and its defaults, the second gives access to what
      // the user has saved. A publication without a category, or with one that has no settings,
      // gets an empty object, so the resolver can read from `category` without a check.
      const settings = resolveReadingSettings(
        {
          ...book,
          language: lang,
          hasRtlParagraphs: getters['PublicationStore/isPublicationHasRtl'],
          fonts: store.state.allFonts.customs ?? [],
          category: categories[getters['BookStore/getBookCategory'] ?? ''] ?? {},
        },
        {
          // Reader settings are looked up by their own key and apply to all books. The audio speed
          // and the notes mode are looked up by `bookId`, so each book has its own.
          getReaderSetting: (key) => UnifiedSettingService.getSetting(READER_SETTINGS, key),
          audioSpeed: UnifiedSettingService.getSetting(AUDIO_SETTINGS, bookId),
          expandedNotes: UnifiedSettingService.getSetting(EXPANDED_NOTES_SETTINGS, bookId),
        },
      )
      // The settings are stored in a single commit, so components do not see values of the
      // previous book next to those of the new one.
      store.commit('ReadingSettingsStore/setReadingSettings', createReadingSettingsView(settings))
    },
    /** Like `initReadingSettings`, but does not need the metadata of the book, which may still be loading. */
    async initDefaultPublicationSettings(
      store: Store,
      {
        publicationId,
        scrollingMode = DEFAULT_SCROLLING_MOD,
      }: { publicationId?: string; scrollingMode?: ScrollingMode } = {},
    ): Promise<void> {
      // Must come first, because `initReadingSettings` reads the fonts from the state.
      await store.dispatch('ReadingSettingsStore/setBookFonts')
      // With `||` instead of `??`, an empty id also falls back to the id from the open parameters.
      const bookId = publicationId || store.getters['OpenParameterStore/getPublicationId']
      // Without an id there is no key for the audio speed and the notes mode. The fonts are
      // already set at this point, but the settings stay as they were.
      if (!bookId) {
        logger.error('Did not find publication id to set default reading settings')
        return
      }
      // The language and speed are fixed values, used because the metadata may not be there yet. A
      // speed that the user has saved for this id still has priority.
      await store.dispatch('ReadingSettingsStore/initReadingSettings', {
        bookId,
        lang: 'en',
        audioSpeed: DEFAULT_AUDIO_SPEED,
        highlightMode: DEFAULT_HIGHLIGH_MOD,
        scrollingMode,
      })
    },
    /** Called at sign-out. Only hides the notes in the margin. The other settings stay in the store. */
    async resetReadingSettings(store: Store): Promise<void> {
      // Before the first book is opened, there is no view to change. The mutation is committed
      // directly instead of dispatching `setExpandedNotesMode`, so the choice saved for the book
      // is not overwritten.
      if (store.state.readingSettingsView.isSettingsExist) {
        store.commit('ReadingSettingsStore/setExpandedNotesMode', false)
      }
    },
    /** Called when the publication closes. Shows all blocks of the settings panel again, but keeps the settings. */
    async clearReadingSettings(store: Store): Promise<void> {
      store.commit('ReadingSettingsStore/clearReadingSettings')
    },
    /**
     * Does nothing itself: the reader subscribes to this action. After the delay in ms, it clears the text selection
     * and closes the selection menu.
     */
    async clearSelection(_store: Store, _delay?: number): Promise<void> {},

    // The following settings stay on this device. Two of them accept `skipSync`, but it has no effect on them.
    async setFont(store: Store, font: ReadingFont): Promise<void> {
      store.commit('ReadingSettingsStore/setFont', font)
      GoogleAnalyticsUtils.trackEvent('readerSettings', 'setFont', font.name)
      // Only the name is saved, not the styles, so the font has to be found by its name when a
      // book is opened later.
      await saveSetting(store, { key: 'fontName', value: font.name, rule: 'fonts', name: 'font' })
    },
    async setReadingThemeName(store: Store, themeName: ReadingTheme): Promise<void> {
      store.commit('ReadingSettingsStore/setReadingThemeName', themeName)
      GoogleAnalyticsUtils.trackEvent('readerSettings', 'setReaderTheme', themeName)
      await saveSetting(store, { key: 'readingThemeName', value: themeName, rule: 'themes', name: 'theme' })
      // Dark mode is on only for the `NIGHT` theme. For any other theme the comparison passes
      // false, so leaving `NIGHT` turns it off again.
      await store.dispatch('ContextStore/setVuetifyDarkMode', themeName === ReadingThemes.NIGHT)
    },
    async setAudioSpeed(
      store: Store,
      { bookId, audioSpeed }: { bookId: string; audioSpeed: number },
    ): Promise<void> {
      // The speed takes effect at once, whichever book is open. `bookId` only decides under which
      // key it is saved: with `b1` open, a change for `slow` to 100 is heard now, but `b1` has its
      // own speed again after it is reopened.
      store.commit('ReadingSettingsStore/setAudioSpeed', { audioSpeed })
      GoogleAnalyticsUtils.trackEvent('readerSettings', 'setAudioSpeed', audioSpeed)
      await saveSetting(store, {
        group: AUDIO_SETTINGS,
        key: bookId,
        value: audioSpeed,
        rule: 'audioSpeed',
        name: 'audio speed',
      })
    },
    async setExpandedNotesMode(
      store: Store,
      { bookId, expandedNotesMode }: { bookId: string; expandedNotesMode: boolean },
    ): Promise<void> {
      store.commit('ReadingSettingsStore/setExpandedNotesMode', expandedNotesMode)
      GoogleAnalyticsUtils.trackEvent('readerSettings', 'toggleMarginNotes', expandedNotesMode ? 'On' : 'Off')
      // The group and key must match those that `initReadingSettings` reads, otherwise the choice
      // is lost when the book is opened again.
      await saveSetting(store, {
        group: EXPANDED_NOTES_SETTINGS,
        key: bookId,
        value: expandedNotesMode,
        rule: 'expandedMarginNotes',
        name: 'expanded notes mode',
      })
    },
    // Unlike the notes in the margin, this mode is saved under a fixed key without a book id, so
    // it applies to all books.
    async setExpandedFootnotesMode(
      store: Store,
      { setting, skipSync }: SettingChange<boolean>,
    ): Promise<void> {
      store.commit('ReadingSettingsStore/setExpandedFootnotesMode', setting)
      await saveSetting(store, {
        key: 'expandedFootnotesMode',
        value: setting,
        skipSync,
        rule: 'expandedFootnotes',
        name: 'expanded footnotes mode',
      })
    },
    async setAutoPlayNotes(store: Store, { setting, skipSync }: SettingChange<boolean>): Promise<void> {
      store.commit('ReadingSettingsStore/setAutoPlayNotes', setting)
      await saveSetting(store, {
        key: 'autoPlayNotes',
        value: setting,
        skipSync,
        rule: 'autoPlayNotes',
        name: 'auto play notes mode',
      })
    },
    // Takes a plain boolean instead of a `SettingChange`, so there is no `skipSync` to pass on.
    async setReadingPositionTracking(store: Store, isOn: boolean): Promise<void> {
      store.commit('ReadingSettingsStore/setReadingPositionTracking', isOn)
      await saveSetting(store, {
        key: 'readingPositionTracking',
        value: isOn,
        rule: 'readingPositionTracking',
        name: 'reading position tracking mode',
      })
    },

    async decreaseFontSize(store: Store): Promise<void> {
      // At the smallest size nothing is committed, tracked or saved, so repeated clicks have no
      // effect.
      if (store.getters['ReadingSettingsStore/getIsMinFontSize']) return
      store.commit('ReadingSettingsStore/decreaseFontSize')
      GoogleAnalyticsUtils.trackEvent('readerSettings', 'decreaseFontSize')
      await saveFontSize(store)
    },
    async increaseFontSize(store: Store): Promise<void> {
      if (store.getters['ReadingSettingsStore/getIsMaxFontSize']) return
      store.commit('ReadingSettingsStore/increaseFontSize')
      GoogleAnalyticsUtils.trackEvent('readerSettings', 'increaseFontSize')
      // The helper gets only the store and no size, so it must run after the commit. From 100, the
      // commit makes the size 110, and that is the value to save.
      await saveFontSize(store)
    },
    async decreaseLineSpacing(store: Store): Promise<void> {
      // The limit is checked here, before the mutation, as for the font size. Changes of the line
      // spacing are not tracked.
      if (store.getters['ReadingSettingsStore/getIsMinLineSpacing']) return
      store.commit('ReadingSettingsStore/decreaseLineSpacing')
      await saveLineSpacing(store)
    },
    async increaseLineSpacing(store: Store): Promise<void> {
      if (store.getters['ReadingSettingsStore/getIsMaxLineSpacing']) return
      store.commit('ReadingSettingsStore/increaseLineSpacing')
      await saveLineSpacing(store)
    },

    // The following settings are synced with the user's other devices.
    setGoogleTranslateMode: createDictionarySettingAction('googleTranslate'),
    setDictionaryMode: createDictionarySettingAction('dictionaryMode'),
    setWikiMode: createDictionarySettingAction('wikiMode'),
    setDictionaryAutoOpen: createDictionarySettingAction('dictionaryAutoOpen'),
    /**
     * If the highlight mode or the scrolling mode cannot be saved, the default is used. Most other settings disappear
     * from the settings panel instead.
     */
    async setHighlightMode(store: Store, change: SettingChange<HighlightMode>): Promise<void> {
      store.commit('ReadingSettingsStore/setHighlightMode', change.setting)
      // The whole `change` is passed on, so that `skipSync` reaches the helper. The callback runs
      // only if saving fails.
      await saveSyncedSetting(store, 'highlightMode', change, (error) => {
        logger.error(`Error while setting highligh mode: ${error} set default ${DEFAULT_HIGHLIGH_MOD}`)
        // Commits instead of dispatching this action again, which would try to save once more and
        // could fail without end. The default can differ from the previous mode: if `Underline`
        // cannot be saved, `Highlight` does not come back, but `Darken` is set.
        store.commit('ReadingSettingsStore/setHighlightMode', DEFAULT_HIGHLIGH_MOD)
      })
    },
    async setScrollingMode(store: Store, change: SettingChange<ScrollingMode>): Promise<void> {
      store.commit('ReadingSettingsStore/setScrollingMode', change.setting)
      // Handles a failure like `setHighlightMode`: the constant default replaces the new mode,
      // even if another default is configured.
      await saveSyncedSetting(store, 'scrollingMode', change, (error) => {
        logger.error(`Error while setting scrolling mode: ${error} set default ${DEFAULT_SCROLLING_MOD}`)
        store.commit('ReadingSettingsStore/setScrollingMode', DEFAULT_SCROLLING_MOD)
      })
    },

    /** Applies settings that the user has changed on another device. */
    async updateUserSettingsStorage(
      store: Store,
      { userSettings }: { userSettings: Record<string, Record<string, unknown>> },
    ): Promise<void> {
      // Either group can be absent, and other groups are ignored.
      const { TranslatorSettings, ReaderSettings } = userSettings
      if (TranslatorSettings) {
        // The language came from another device, so it must not be synced again. This step does
        // not depend on an open book, unlike the reader settings below.
        await store.dispatch('WikiStore/setTranslatorLanguage', {
          selectedLanguage: TranslatorSettings.translationLanguage,
          skipSettingSync: true,
        })
      }
      if (ReaderSettings)
        await store.dispatch('ReadingSettingsStore/updateLocalReadingSettings', ReaderSettings)
    },
    /** The part of `updateUserSettingsStorage` for the settings of this module. */
    async updateLocalReadingSettings(store: Store, settings: Partial<SyncedSettings>): Promise<void> {
      // Before the first book is opened, there is nothing to update.
      if (!store.state.readingSettingsView.isSettingsExist) return
      // Goes through the known keys, not those of `settings`, so entries that do not belong here
      // never reach a setter. A `fontSize` of 400 in the document is simply skipped.
      for (const key of Object.keys(dictionarySettings) as (keyof typeof dictionarySettings)[]) {
        const setting = settings[key]
        // Compares with undefined because false is a real value: `wikiMode: false` from another
        // device has to turn the mode off here.
        if (setting === undefined) continue
        // Uses the normal action, so the value is applied and also saved on this device. Without
        // `skipSync`, it would be sent back to where it came from.
        await store.dispatch(`ReadingSettingsStore/${dictionarySettings[key].setter}`, {
          setting,
          skipSync: true,
        })
      }
      const { scrollingMode, highlightMode } = settings
      // A mode is a non-empty string if it is present, so a plain truth check is enough here,
      // unlike for the booleans above.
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

  async onDocuments(store: AppStore, { documents }: DocumentArrival): Promise<void> {
    const settings = findDocument(documents, 'userSettings')
    // Most kinds of documents are of no interest here, so an arrival without user settings ends at
    // this point.
    if (!settings) return
    // Values that are older than the user's choice on this device have to be dropped here, because
    // the actions that follow compare nothing. If `Underline` was chosen here, an older `Darken`
    // in the document must not replace it.
    const userSettings = UnifiedSettingService.getCurrentValues(settings.userSettings)
    await store.dispatch('ReadingSettingsStore/updateUserSettingsStorage', { userSettings })
  },
  // Both hooks return the promise of their action, so whoever runs them can wait until it is done.
  onViewEnd: (store: AppStore): Promise<void> => store.dispatch('ReadingSettingsStore/clearReadingSettings'),
  onSignOut: (store: AppStore): Promise<void> => store.dispatch('ReadingSettingsStore/resetReadingSettings'),
}

declare module '@/core/store' {
  // Merges this module into the interface of the store, so that its type is known there. This
  // affects types only and registers nothing at runtime.
  interface LateStoreModules {
    ReadingSettingsStore: typeof ReadingSettingsStore
  }
}
