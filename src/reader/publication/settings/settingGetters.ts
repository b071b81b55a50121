import type { ReadingFont } from '@/core/configuration/ReadingFonts'
import { AppConstants } from '@/core/constants/AppConstants'
import type { ReadingSettingKey } from '@/core/constants/reader/ReadingSettingKeys'
import { ReadingThemes, type ReadingTheme } from '@/core/constants/reader/ReadingThemes'
import { ScrollingModes } from '@/core/constants/reader/ScrollingModes'
import type { ReadStore } from '@/core/readerStore'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { needsRtlSpacing } from '@/reader/publication/settings/resolveReadingSettings'
import type {
  DisplayRules,
  ReadingSettingsState as State,
} from '@/reader/publication/settings/ReadingSettingsState'
import type { ReadingSettingsView } from '@/reader/publication/settings/ReadingSettingsView'
import { READER_SETTINGS } from '@/reader/publication/settings/saveSettings'

const {
  DEFAULT_AUDIO_SPEED,
  MAX_FONT_SIZE,
  MAX_LINE_SPACING,
  MIN_FONT_SIZE,
  MIN_LINE_SPACING,
  RTL_SHIFT_LINE_SPACING,
} = AppConstants

const MIN_PLAYBACK_RATE = 0.5
const MAX_PLAYBACK_RATE = 1.5

/** Creates a getter for one field of the settings. */
const createGetter =
  <K extends keyof ReadingSettingsView>(field: K) =>
  (state: State): ReadingSettingsView[K] | undefined =>
    state.readingSettingsView[field]

/** Converts a limit of the line spacing to the one for the open book. Right-to-left text needs wider spacing. */
function adaptSpacingLimit(store: ReadStore, limit: number): number {
  const language = store.getters['PublicationStore/getBookLanguage'] ?? ''
  const hasRtlParagraphs = store.getters['PublicationStore/isPublicationHasRtl']
  return needsRtlSpacing({ language, hasRtlParagraphs }) ? limit + RTL_SHIFT_LINE_SPACING : limit
}

/** Getters of `ReadingSettingsStore`. Most settings are undefined until the first book is opened. */
export const settingGetters = {
  getReadingSettingsView: (state: State): Partial<ReadingSettingsView> => state.readingSettingsView,
  getFontSize: createGetter('fontSize'),
  getLineSpacing: createGetter('lineSpacing'),
  getThemeName: createGetter('themeName'),
  getHighlightMode: createGetter('highlightMode'),
  getScrollingMode: createGetter('scrollingMode'),
  getReadingPositionTracking: createGetter('readingPositionTracking'),
  getAudioSpeedStep: createGetter('audioSpeedStep'),
  getFontName: (state: State): string | undefined => state.readingSettingsView.font?.name,
  getExpandedNotesMode: (state: State): boolean =>
    Boolean(state.readingSettingsView.expandedNotesMode) && state.canShowMarginNotes,
  getCanShowMarginNotes: (state: State): boolean => state.canShowMarginNotes,
  getIsMinFontSize: (state: State): boolean => state.readingSettingsView.fontSize === MIN_FONT_SIZE,
  getIsMaxFontSize: (state: State): boolean => state.readingSettingsView.fontSize === MAX_FONT_SIZE,
  getIsMinAudioSpeed: ({ readingSettingsView: { audioSpeed, minAudioSpeed } }: State): boolean =>
    audioSpeed === minAudioSpeed,
  getIsMaxAudioSpeed: ({ readingSettingsView: { audioSpeed, maxAudioSpeed } }: State): boolean =>
    audioSpeed === maxAudioSpeed,
  getIsMinLineSpacing: (state: State, store: ReadStore): boolean =>
    state.readingSettingsView.lineSpacing === adaptSpacingLimit(store, MIN_LINE_SPACING),
  getIsMaxLineSpacing: (state: State, store: ReadStore): boolean =>
    state.readingSettingsView.lineSpacing === adaptSpacingLimit(store, MAX_LINE_SPACING),
  getIsPageInDefaultScrollingMode: (state: State): boolean =>
    state.readingSettingsView.scrollingMode === ScrollingModes.EACH_PAGE,
  /** The speed of the `<audio>` element. It is 1 if the user has chosen the speed of the recording. */
  getPlaybackRate: ({ readingSettingsView }: State): number => {
    const { audioSpeed = DEFAULT_AUDIO_SPEED, defaultAudioSpeed = audioSpeed } = readingSettingsView
    return Math.min(Math.max(audioSpeed / defaultAudioSpeed, MIN_PLAYBACK_RATE), MAX_PLAYBACK_RATE)
  },
  /** The CSS styles of the text. Its font size is relative to that of `getWrappingReadingSettingsStyles`. */
  getReadingSettingsStyles: ({
    readingSettingsView: { font, fontSize, lineSpacing },
  }: State): Record<string, string> =>
    font ? { 'line-height': `${lineSpacing}%`, 'font-size': `${fontSize}%`, 'font-family': font.name } : {},
  /**
   * The CSS styles of the element around the text: the font's own size and line height, before the user's settings. A
   * list for `:style`, which is empty until a font is set.
   */
  getWrappingReadingSettingsStyles: ({
    readingSettingsView: { font },
  }: State): NonNullable<ReadingFont['styles']>[] => (font ? [font.styles ?? {}] : []),
  isNightTheme: (state: State): boolean => state.readingSettingsView.themeName === ReadingThemes.NIGHT,
  /** Returns the theme for new books, even before the first book is opened. */
  getLocalStoredThemeName: (_state: State) => (): ReadingTheme =>
    (UnifiedSettingService.getSetting(READER_SETTINGS, 'readingThemeName') as ReadingTheme | undefined) ??
    ReadingThemes.LIGHT,
  getDisplayRules: (state: State): DisplayRules => state.displayBlockRules,
  getIsSettingsIsUpdating:
    (state: State) =>
    (name: ReadingSettingKey): boolean =>
      state.updatingSettings.includes(name),
}
