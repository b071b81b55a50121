import type { ReadingFont } from '@/core/configuration/ReadingFonts'
import type { ReadingSettingKey } from '@/core/constants/reader/ReadingSettingKeys'
import type { ReadingSettingsView } from '@/reader/publication/settings/ReadingSettingsView'

/** False hides a block of the settings panel whose choice could not be stored. */
export const createDisplayRules = () => ({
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

export interface ReadingSettingsState {
  /** Empty until a book's settings were built. */
  readingSettingsView: Partial<ReadingSettingsView>
  allFonts: { customs?: ReadingFont[] }
  canShowMarginNotes: boolean
  displayBlockRules: DisplayRules
  updatingSettings: ReadingSettingKey[]
}

export const createReadingSettingsState = (): ReadingSettingsState => ({
  readingSettingsView: {},
  allFonts: {},
  canShowMarginNotes: true,
  displayBlockRules: createDisplayRules(),
  updatingSettings: [],
})
