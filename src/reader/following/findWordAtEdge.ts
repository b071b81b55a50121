import { AppConstants } from '@/core/constants/AppConstants'
import type { AppStore } from '@/core/readerStore'
import { type Edge, findParagraphAtEdge } from '@/reader/following/findParagraphAtEdge'
import type { VisibleArea } from '@/reader/publication/scrolling/ScrollStrategy'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { extractContent } from '@/reader/text/paragraphText'
import type { TextPosition } from '@/reader/text/PointLocatorUtils'
import { collectWordsStableOffsets, type OffsetPair } from '@/reader/text/stableOffsets'
import { WordElementUtils } from '@/reader/text/WordElementUtils'

/** In px. If there is no word at the top edge of a heading, the search is repeated this much further down. */
const HEADING_RETRY_DISTANCE = 20

/** Returns the start and end of each word in the paragraph. Keeps the result in the store for the next call. */
function getWordOffsets(store: AppStore, paragraph: Element): OffsetPair[] {
  const publicationId = store.getters['OpenParameterStore/getPublicationId']
  const paraId = paragraph.id
  const cached = store.getters['PublicationStore/getParaWordsStableOffsets'](publicationId, paraId)
  if (cached) return cached
  const wordsStableOffsets = collectWordsStableOffsets(extractContent(paragraph))
  store.commit('PublicationStore/setWordsStableOffsets', { publicationId, paraId, wordsStableOffsets })
  return wordsStableOffsets
}

/** Returns the x position where the lines of a paragraph start (for the top edge) or end (for the bottom edge). */
function getLineStartOrEndX(paragraph: Element, edge: Edge, fallback: number): number {
  const { left, right } = paragraph.getBoundingClientRect()
  const isLtr = (paragraph.closest(AppConstants.ITEM_SELECTOR)?.getAttribute('dir') ?? 'ltr') === 'ltr'
  const isLeft = edge === 'top' ? isLtr : !isLtr
  return (isLeft ? left : right) || fallback
}

function findWordAt(words: OffsetPair[], paragraph: Element, x: number, y: number): OffsetPair | undefined {
  const found = WordElementUtils._findWordLocator(paragraph, x, y)
  if (!found) return undefined
  const { startLocator, endLocator } = found
  return words.find(
    ([start, end]) => start === startLocator.logicalCharOffset && end === endLocator.logicalCharOffset,
  )
}

/**
 * Finds the first visible word (for the top edge) or the last one (for the bottom edge). Returns undefined if only the
 * book header is visible.
 */
export function findWordAtEdge(store: AppStore, area: VisibleArea, edge: Edge): TextPosition | undefined {
  const found = findParagraphAtEdge(store, area, edge)
  if (!found) return undefined
  const { paragraph, y, isFirstWordVisible } = found
  const words = getWordOffsets(store, paragraph)
  const x = getLineStartOrEndX(paragraph, edge, area.centerX)
  const isTop = edge === 'top'
  let word = findWordAt(words, paragraph, x, y)
  if (!word && isTop && ContentDomUtils.isHeader(paragraph)) {
    word = findWordAt(words, paragraph, x, y + HEADING_RETRY_DISTANCE)
  }
  // There is only blank space at this position: above the first word of the paragraph, or after its last one.
  word ??= isTop && isFirstWordVisible ? words[0] : words.at(-1)
  return { element: paragraph, stableCharOffset: word ?? [0, 0] }
}
