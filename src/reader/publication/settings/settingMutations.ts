import { AppConstants } from '@/core/constants/AppConstants'
import type { ReadingSettingKey } from '@/core/constants/reader/ReadingSettingKeys'
import {
  createDisplayRules,
  type DisplayRules,
  type ReadingSettingsState as State,
} from '@/reader/publication/settings/ReadingSettingsState'
import type { ReadingSettingsView } from '@/reader/publication/settings/ReadingSettingsView'

const { FONT_SIZE_STEP, LINE_SPACING_STEP, MIN_EXPANDED_MARGIN_NOTES_WIDTH } = AppConstants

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

export const settingMutations = {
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
}
