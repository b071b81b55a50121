import type { ReadingFont } from '@/core/configuration/ReadingFonts'
import { AppConstants } from '@/core/constants/AppConstants'
import type { HighlightMode } from '@/core/constants/materials/HighlightModes'
import { ReadingThemes } from '@/core/constants/reader/ReadingThemes'
import type { ScrollingMode } from '@/core/constants/reader/ScrollingModes'
import { isRtl } from '@/core/utilities/writingDirection'
import type { ReadingSettings } from '@/reader/publication/settings/ReadingSettingsView'

export interface CategoryDefaults {
  fontSize?: number
  fontName?: string
  lineSpacing?: number
}

export interface BookTraits {
  language: string
  hasRtlParagraphs: boolean
  /** The recording's own pace, in words a minute. */
  audioSpeed: number
  highlightMode: HighlightMode
  scrollingMode: ScrollingMode
  fonts: ReadingFont[]
  category: CategoryDefaults
}

/** What the device holds; a missing value was never chosen. */
export interface StoredSettings {
  reader: (key: string) => unknown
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

function chooseFont(offered: ReadingFont[], { language, category }: BookTraits, { reader }: StoredSettings) {
  const ownKey = language ? `fontName.${language}` : 'fontName'
  const names = [reader(ownKey), reader('fontName'), category.fontName]
  const named = names.map((name) => offered.find((font) => font.name === name))
  return named.find(Boolean) ?? offered[0]
}

export const needsRtlSpacing = ({
  language,
  hasRtlParagraphs,
}: Pick<BookTraits, 'language' | 'hasRtlParagraphs'>) => isRtl(language) || hasRtlParagraphs

function chooseLineSpacing(traits: BookTraits, stored: number | undefined): number {
  if (needsRtlSpacing(traits)) {
    const isEnough = stored !== undefined && stored >= MIN_LINE_SPACING + RTL_SHIFT_LINE_SPACING
    return isEnough ? stored : DEFAULT_LINE_SPACING + RTL_SHIFT_LINE_SPACING
  }
  if (stored !== undefined && stored <= MAX_LINE_SPACING) return stored
  return traits.category.lineSpacing ?? DEFAULT_LINE_SPACING
}

/** What is no number, or would leave nothing to see or hear, was never chosen. */
const toNumber = (stored: unknown): number | undefined => Number.parseFloat(String(stored)) || undefined

/** The reader's own choices first, then what suits the kind of book, then the defaults. */
export function resolveReadingSettings(traits: BookTraits, stored: StoredSettings): ReadingSettings {
  const { reader } = stored
  const choose = <T>(key: string, otherwise: T): T => (reader(key) as T | null | undefined) ?? otherwise
  const readingFonts = traits.fonts.filter(({ langs }) => !langs || langs.includes(traits.language))
  return {
    readingFonts,
    font: chooseFont(readingFonts, traits, stored),
    fontSize: toNumber(reader('fontSize')) ?? traits.category.fontSize ?? DEFAULT_FONT_SIZE,
    lineSpacing: chooseLineSpacing(traits, toNumber(reader('lineSpacing'))),
    themeName: choose('readingThemeName', ReadingThemes.LIGHT),
    defaultAudioSpeed: traits.audioSpeed,
    audioSpeed: toNumber(stored.audioSpeed) ?? traits.audioSpeed,
    highlightMode: choose('highlightMode', traits.highlightMode),
    scrollingMode: choose('scrollingMode', traits.scrollingMode),
    expandedNotesMode: Boolean(stored.expandedNotes),
    expandedFootnotesMode: choose('expandedFootnotesMode', false),
    autoPlayNotes: choose('autoPlayNotes', true),
    googleTranslate: choose('googleTranslate', false),
    dictionaryMode: choose('dictionaryMode', true),
    wikiMode: choose('wikiMode', true),
    dictionaryAutoOpen: choose('dictionaryAutoOpen', true),
    readingPositionTracking: choose('readingPositionTracking', false),
  }
}
