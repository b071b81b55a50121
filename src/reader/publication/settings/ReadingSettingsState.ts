import type { ReadingFont } from '@/core/configuration/ReadingFonts'
import type { ReadingSettingKey } from '@/core/constants/reader/ReadingSettingKeys'
import type { ReadingSettingsView } from '@/reader/publication/settings/ReadingSettingsView'

/** Which blocks of the settings panel are visible. A block is hidden if its setting could not be saved. */
export const createDisplayRules = () => ({
  fonts: true,
  fontSize: true,
  lineSpacing: true,
  themes: true,
  audioSpeed: true,
  expandedMarginNotes: true,
  expandedFootnotes: true,
  autoPlayNotes: true,
  /** The block for `highlightMode`. */
  underlineMode: true,
  googleTranslate: true,
  dictionaryMode: true,
  wikiMode: true,
  dictionaryAutoOpen: true,
  readingPositionTracking: true,
  /** There are no blocks for the last two. */
  fixedPageMode: true,
  floatingPageMode: true,
})

export type DisplayRules = ReturnType<typeof createDisplayRules>

export interface ReadingSettingsState {
  /** Empty until the first book is opened. */
  readingSettingsView: Partial<ReadingSettingsView>
  allFonts: { customs?: ReadingFont[] }
  canShowMarginNotes: boolean
  displayBlockRules: DisplayRules
  /** The settings that are being saved. Their controls are disabled. */
  updatingSettings: ReadingSettingKey[]
}

export const createReadingSettingsState = (): ReadingSettingsState => ({
  readingSettingsView: {},
  allFonts: {},
  canShowMarginNotes: true,
  displayBlockRules: createDisplayRules(),
  updatingSettings: [],
})
