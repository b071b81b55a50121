import { AppConstants } from '@/core/constants/AppConstants'
import type { ReadingSettingKey } from '@/core/constants/reader/ReadingSettingKeys'
import {
  createDisplayRules,
  type DisplayRules,
  type ReadingSettingsState as State,
} from '@/reader/publication/settings/ReadingSettingsState'
import type { ReadingSettingsView } from '@/reader/publication/settings/ReadingSettingsView'

const { FONT_SIZE_STEP, LINE_SPACING_STEP, MIN_EXPANDED_MARGIN_NOTES_WIDTH } = AppConstants

/** Creates a mutation that sets one field of the settings. */
const createSetter =
  <K extends keyof ReadingSettingsView>(field: K) =>
  (state: State, value: ReadingSettingsView[K]): void => {
    state.readingSettingsView[field] = value
  }

/** Creates a mutation that adds a number to a setting. */
const createStep =
  (field: 'fontSize' | 'lineSpacing', difference: number) =>
  (state: State): void => {
    state.readingSettingsView[field] = (state.readingSettingsView[field] ?? 0) + difference
  }

/** Mutations of `ReadingSettingsStore`. They do not save the settings, unlike the actions with the same names. */
export const settingMutations = {
  setReadingSettings(state: State, settings: ReadingSettingsView): void {
    state.readingSettingsView = settings
  },
  /** Shows all blocks of the settings panel again. The settings themselves stay. */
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
  setFont: createSetter('font'),
  setReadingThemeName: createSetter('themeName'),
  /** Takes an object, like the action with the same name. That one also needs the id of the book. */
  setAudioSpeed(state: State, { audioSpeed }: { audioSpeed: number }): void {
    state.readingSettingsView.audioSpeed = audioSpeed
  },
  setExpandedNotesMode: createSetter('expandedNotesMode'),
  setExpandedFootnotesMode: createSetter('expandedFootnotesMode'),
  setAutoPlayNotes: createSetter('autoPlayNotes'),
  setGoogleTranslateMode: createSetter('googleTranslate'),
  setDictionaryMode: createSetter('dictionaryMode'),
  setWikiMode: createSetter('wikiMode'),
  setDictionaryAutoOpen: createSetter('dictionaryAutoOpen'),
  setHighlightMode: createSetter('highlightMode'),
  setScrollingMode: createSetter('scrollingMode'),
  setReadingPositionTracking: createSetter('readingPositionTracking'),
  decreaseFontSize: createStep('fontSize', -FONT_SIZE_STEP),
  increaseFontSize: createStep('fontSize', FONT_SIZE_STEP),
  decreaseLineSpacing: createStep('lineSpacing', -LINE_SPACING_STEP),
  increaseLineSpacing: createStep('lineSpacing', LINE_SPACING_STEP),
}
