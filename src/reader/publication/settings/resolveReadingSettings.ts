import type { ReadingFont } from '@/core/configuration/ReadingFonts'
import { AppConstants } from '@/core/constants/AppConstants'
import type { HighlightMode } from '@/core/constants/materials/HighlightModes'
import { ReadingThemes } from '@/core/constants/reader/ReadingThemes'
import type { ScrollingMode } from '@/core/constants/reader/ScrollingModes'
import { isRtl } from '@/core/utilities/writingDirection'
import type { ReadingSettings } from '@/reader/publication/settings/ReadingSettingsView'

/** Defaults for a category of books, such as children's books. */
export interface CategoryDefaults {
  fontSize?: number
  fontName?: string
  lineSpacing?: number
}

/** The properties of a book on which its settings depend. */
export interface BookTraits {
  language: string
  hasRtlParagraphs: boolean
  /** The speed of the recording, in words per minute. */
  audioSpeed: number
  /** The default for this book. */
  highlightMode: HighlightMode
  /** The default for this book. */
  scrollingMode: ScrollingMode
  fonts: ReadingFont[]
  category: CategoryDefaults
}

/** The settings that are stored on the device. Undefined means that the user has not chosen a value. */
export interface StoredSettings {
  getReaderSetting: (key: string) => unknown
  audioSpeed: unknown
  expandedNotes: unknown
}

const {
  DEFAULT_FONT_SIZE,
  DEFAULT_LINE_SPACING,
  MIN_LINE_SPACING,
  MAX_LINE_SPACING,
  RTL_SHIFT_LINE_SPACING,
} = AppConstants

/**
 * Returns the font that is set for this language, else the one that the user has chosen, else that of the category,
 * else the first one. Fonts for a language are only set in the configuration: see `SettingsDefinition`.
 */
function findFont(
  fonts: ReadingFont[],
  { language, category }: BookTraits,
  { getReaderSetting }: StoredSettings,
): ReadingFont | undefined {
  const languageKey = language ? `fontName.${language}` : 'fontName'
  const names = [getReaderSetting(languageKey), getReaderSetting('fontName'), category.fontName]
  const availableFonts = names.map((name) => fonts.find((font) => font.name === name))
  return availableFonts.find(Boolean) ?? fonts[0]
}

/** Returns whether the book needs wider line spacing, because some of its text is written from right to left. */
export const needsRtlSpacing = ({
  language,
  hasRtlParagraphs,
}: Pick<BookTraits, 'language' | 'hasRtlParagraphs'>) => isRtl(language) || hasRtlParagraphs

/**
 * Returns the stored line spacing if it suits the book's writing direction, otherwise the default. The stored value is
 * the same for all books, so the user may have chosen it in a book with the other direction. The default of the
 * category is only used for text from left to right.
 */
function getLineSpacing(traits: BookTraits, stored: number | undefined): number {
  if (needsRtlSpacing(traits)) {
    const isWideEnough = stored !== undefined && stored >= MIN_LINE_SPACING + RTL_SHIFT_LINE_SPACING
    return isWideEnough ? stored : DEFAULT_LINE_SPACING + RTL_SHIFT_LINE_SPACING
  }
  if (stored !== undefined && stored <= MAX_LINE_SPACING) return stored
  return traits.category.lineSpacing ?? DEFAULT_LINE_SPACING
}

/** Parses a stored number. Returns undefined for NaN and 0, which count as "not set". */
const parseNumber = (stored: unknown): number | undefined => Number.parseFloat(String(stored)) || undefined

/** Returns the settings for a book: the user's own, or else the defaults of its category or of all books. */
export function resolveReadingSettings(traits: BookTraits, stored: StoredSettings): ReadingSettings {
  const { getReaderSetting } = stored
  const getOrDefault = <T>(key: string, defaultValue: T): T =>
    (getReaderSetting(key) as T | null | undefined) ?? defaultValue
  const readingFonts = traits.fonts.filter(({ langs }) => !langs || langs.includes(traits.language))
  return {
    readingFonts,
    font: findFont(readingFonts, traits, stored),
    fontSize: parseNumber(getReaderSetting('fontSize')) ?? traits.category.fontSize ?? DEFAULT_FONT_SIZE,
    lineSpacing: getLineSpacing(traits, parseNumber(getReaderSetting('lineSpacing'))),
    themeName: getOrDefault('readingThemeName', ReadingThemes.LIGHT),
    defaultAudioSpeed: traits.audioSpeed,
    audioSpeed: parseNumber(stored.audioSpeed) ?? traits.audioSpeed,
    highlightMode: getOrDefault('highlightMode', traits.highlightMode),
    scrollingMode: getOrDefault('scrollingMode', traits.scrollingMode),
    expandedNotesMode: Boolean(stored.expandedNotes),
    expandedFootnotesMode: getOrDefault('expandedFootnotesMode', false),
    autoPlayNotes: getOrDefault('autoPlayNotes', true),
    googleTranslate: getOrDefault('googleTranslate', false),
    dictionaryMode: getOrDefault('dictionaryMode', true),
    wikiMode: getOrDefault('wikiMode', true),
    dictionaryAutoOpen: getOrDefault('dictionaryAutoOpen', true),
    readingPositionTracking: getOrDefault('readingPositionTracking', false),
  }
}
