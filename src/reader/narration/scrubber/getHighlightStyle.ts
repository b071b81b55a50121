import { HighlightModes, type HighlightMode } from '@/core/constants/materials/HighlightModes'
import { ReadingThemes, type ReadingTheme } from '@/core/constants/reader/ReadingThemes'
import { getLogger } from '@/core/logging/Logger'

type Box = Pick<DOMRect, 'left' | 'right' | 'width'>

export interface HighlightedWord {
  mode: HighlightMode
  theme: ReadingTheme
  /** Writing direction of the word: "ltr", "rtl", or "", which counts as "ltr". */
  direction: string
  word: Box
  /** The visible part of the scrubber. The highlight is positioned relative to it. */
  scrubber: Box
  endsWithQuote: boolean
}

/**
 * In px. Added to the measured width of a word that ends with a closing quotation mark, but only in text from left to
 * right.
 */
const QUOTE_WIDTH = 5

/** Semi-transparent colours that cover the part of the line after the spoken word. */
const veilColors: Record<ReadingTheme, string> = {
  [ReadingThemes.LIGHT]: 'rgb(255 255 255 / 55%)',
  [ReadingThemes.SEPIA]: 'rgb(245 237 223 / 50%)',
  [ReadingThemes.NIGHT]: 'rgb(32 32 32 / 50%)',
}

const logger = getLogger('Highlight')

/** Returns the distance from the start of the line to the end of the word, in px. */
const getSpokenWidth = ({ direction, word, scrubber, endsWithQuote }: HighlightedWord): number =>
  direction === 'rtl'
    ? scrubber.right - word.left
    : word.right - scrubber.left + (endsWithQuote ? QUOTE_WIDTH : 0)

/** Returns a background that covers the rest of the line with `veilColors`, so that the spoken part looks darker. */
function getVeilStyle(highlighted: HighlightedWord): Record<string, string> {
  const spokenPercent = (100 * getSpokenWidth(highlighted)) / highlighted.scrubber.width
  const side = highlighted.direction === 'rtl' ? 'left' : 'right'
  const veilColor = veilColors[highlighted.theme]
  return {
    background: `linear-gradient(to ${side}, transparent 0 ${spokenPercent}%, ${veilColor} ${spokenPercent}% 100%)`,
  }
}

/** Returns the position and width of the line up to the end of the spoken word. A CSS class fills it with colour. */
const getFillStyle = (highlighted: HighlightedWord): Record<string, string> => ({
  [highlighted.direction === 'rtl' ? 'right' : 'left']: '0px',
  width: `${getSpokenWidth(highlighted)}px`,
})

/** Returns the position and width of the spoken word. A CSS class underlines it. */
function getUnderlineStyle({
  direction,
  word,
  scrubber,
  endsWithQuote,
}: HighlightedWord): Record<string, string> {
  if (direction === 'rtl') return { right: `${scrubber.right - word.right}px`, width: `${word.width}px` }
  return {
    left: `${word.left - scrubber.left}px`,
    width: `${word.width + (endsWithQuote ? QUOTE_WIDTH : 0)}px`,
  }
}

const getStyleByMode = {
  [HighlightModes.DARKEN]: getVeilStyle,
  [HighlightModes.HIGHLIGHT]: getFillStyle,
  [HighlightModes.UNDERLINE]: getUnderlineStyle,
}

/** Returns the position, size and background of the element that highlights the spoken word. */
export function getHighlightStyle(highlighted: HighlightedWord): Record<string, string> {
  const { mode, direction } = highlighted
  if (['ltr', 'rtl', ''].includes(direction)) return getStyleByMode[mode](highlighted)
  logger.warn(`try apply unsupported highlighter: ${mode} ${direction} set defaultHighlighter fill ltr`)
  return getFillStyle({ ...highlighted, direction: 'ltr' })
}
