import { HighlightModes, type HighlightMode } from '@/core/constants/materials/HighlightModes'
import { ReadingThemes, type ReadingTheme } from '@/core/constants/reader/ReadingThemes'
import { getLogger } from '@/core/logging/Logger'

type Box = Pick<DOMRect, 'left' | 'right' | 'width'>

export interface HighlightedWord {
  mode: HighlightMode
  theme: ReadingTheme
  /** Of the word's text; "" counts as "ltr". */
  direction: string
  word: Box
  /** The visible part of the band, in which the highlight lies. */
  band: Box
  endsWithQuote: boolean
}

const QUOTE_WIDTH = 5

const veils: Record<ReadingTheme, string> = {
  [ReadingThemes.LIGHT]: 'rgb(255 255 255 / 55%)',
  [ReadingThemes.SEPIA]: 'rgb(245 237 223 / 50%)',
  [ReadingThemes.NIGHT]: 'rgb(32 32 32 / 50%)',
}

const logger = getLogger('Highlight')

/** The line up to the end of the word, from the side where reading starts. */
const getSpokenWidth = ({ direction, word, band, endsWithQuote }: HighlightedWord): number =>
  direction === 'rtl' ? band.right - word.left : word.right - band.left + (endsWithQuote ? QUOTE_WIDTH : 0)

function darken(highlighted: HighlightedWord): Record<string, string> {
  const share = (100 * getSpokenWidth(highlighted)) / highlighted.band.width
  const side = highlighted.direction === 'rtl' ? 'left' : 'right'
  const veil = veils[highlighted.theme]
  return { background: `linear-gradient(to ${side}, transparent 0 ${share}%, ${veil} ${share}% 100%)` }
}

const fill = (highlighted: HighlightedWord): Record<string, string> => ({
  [highlighted.direction === 'rtl' ? 'right' : 'left']: '0px',
  width: `${getSpokenWidth(highlighted)}px`,
})

function underline({ direction, word, band, endsWithQuote }: HighlightedWord): Record<string, string> {
  if (direction === 'rtl') return { right: `${band.right - word.right}px`, width: `${word.width}px` }
  return { left: `${word.left - band.left}px`, width: `${word.width + (endsWithQuote ? QUOTE_WIDTH : 0)}px` }
}

const drawings = {
  [HighlightModes.DARKEN]: darken,
  [HighlightModes.HIGHLIGHT]: fill,
  [HighlightModes.UNDERLINE]: underline,
}

/** The inline style that marks the word, or the line up to it, inside the band. */
export function drawHighlight(highlighted: HighlightedWord): Record<string, string> {
  const { mode, direction } = highlighted
  if (['ltr', 'rtl', ''].includes(direction)) return drawings[mode](highlighted)
  logger.warn(`try apply unsupported highlighter: ${mode} ${direction} set defaultHighlighter fill ltr`)
  return fill({ ...highlighted, direction: 'ltr' })
}
