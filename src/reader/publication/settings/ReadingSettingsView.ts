import type { ReadingFont } from '@/core/configuration/ReadingFonts'
import { AppConstants } from '@/core/constants/AppConstants'
import { HighlightModes, type HighlightMode } from '@/core/constants/materials/HighlightModes'
import { ReadingThemes, type ReadingTheme } from '@/core/constants/reader/ReadingThemes'
import { ScrollingModes, type ScrollingMode } from '@/core/constants/reader/ScrollingModes'

/** The settings for a book: those that the user has chosen, and defaults for the others. */
export interface ReadingSettings {
  readingFonts: ReadingFont[]
  font?: ReadingFont
  /** In percent. */
  fontSize: number
  /** In percent of the font size. */
  lineSpacing: number
  themeName: ReadingTheme
  /** The speed of the recording, in words per minute. */
  defaultAudioSpeed: number
  audioSpeed: number
  highlightMode: HighlightMode
  scrollingMode: ScrollingMode
  expandedNotesMode: boolean
  expandedFootnotesMode: boolean
  autoPlayNotes: boolean
  googleTranslate: boolean
  dictionaryMode: boolean
  wikiMode: boolean
  dictionaryAutoOpen: boolean
  readingPositionTracking: boolean
}

export interface ReadingSettingsView extends ReadingSettings {
  readingThemes: { name: ReadingTheme; title: string }[]
  highlightOptions: { label: string; value: HighlightMode; customClass: string }[]
  scrollingModes: { label: string; value: ScrollingMode }[]
  audioSpeedStep: number
  minAudioSpeed: number
  maxAudioSpeed: number
  /** Distinguishes the settings from the empty object that the store contains until the first book is opened. */
  isSettingsExist: true
}

const readingThemes = [
  { name: ReadingThemes.LIGHT, title: 'ReadModeSettingsService.White' },
  { name: ReadingThemes.SEPIA, title: 'ReadModeSettingsService.Sepia' },
  { name: ReadingThemes.NIGHT, title: 'ReadModeSettingsService.Night' },
]

const highlightOptions = [
  {
    label: 'ReadModeSettingsMenu.DarkenMode.label',
    value: HighlightModes.DARKEN,
    customClass: 'darken-mode',
  },
  {
    label: 'ReadModeSettingsMenu.HighlightMode.label',
    value: HighlightModes.HIGHLIGHT,
    customClass: 'highlight-mode',
  },
  {
    label: 'ReadModeSettingsMenu.UnderlineMode.label',
    value: HighlightModes.UNDERLINE,
    customClass: 'underline-mode',
  },
]

const scrollingModes = [
  { label: 'ReadModeSettingsMenu.eachPageMode.label', value: ScrollingModes.EACH_PAGE },
  { label: 'ReadModeSettingsMenu.eachLineMode.label', value: ScrollingModes.EACH_LINE },
]

/** In words per minute. If the narrator speaks faster than this, the user changes the audio speed in larger steps. */
const LONG_STEP_THRESHOLD = 100

export function createReadingSettingsView(settings: ReadingSettings): ReadingSettingsView {
  const { defaultAudioSpeed, audioSpeed } = settings
  const { LONG_AUDIO_SPEED_STEP, SHORT_AUDIO_SPEED_STEP, AUDIO_STEPS_IN_EACH_SIDE } = AppConstants
  const audioSpeedStep =
    defaultAudioSpeed > LONG_STEP_THRESHOLD ? LONG_AUDIO_SPEED_STEP : SHORT_AUDIO_SPEED_STEP
  const minAudioSpeed = defaultAudioSpeed - AUDIO_STEPS_IN_EACH_SIDE * audioSpeedStep
  const maxAudioSpeed = defaultAudioSpeed + AUDIO_STEPS_IN_EACH_SIDE * audioSpeedStep
  return {
    ...settings,
    readingThemes,
    highlightOptions,
    scrollingModes,
    audioSpeedStep,
    minAudioSpeed,
    maxAudioSpeed,
    audioSpeed: Math.min(Math.max(audioSpeed, minAudioSpeed), maxAudioSpeed),
    isSettingsExist: true,
  }
}
