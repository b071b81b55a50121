import { AppConstants } from '@/core/constants/AppConstants'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { AppStore } from '@/core/readerStore'
import { Utils } from '@/core/utilities/Utils'
import type { VisibleArea } from '@/reader/publication/scrolling/ScrollStrategy'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { extractContent } from '@/reader/text/paragraphText'
import type { TextPosition } from '@/reader/text/PointLocatorUtils'
import { collectWordsStableOffsets, type OffsetPair } from '@/reader/text/stableOffsets'
import { WordElementUtils } from '@/reader/text/WordElementUtils'

export type Edge = 'top' | 'bottom'

const { META_BLOCK_CLASS, META_BLOCK_WRAPPER_CLASS, SUGGESTED_BLOCK_CLASS, LAST_PARA } = AppConstants
const { SCROLL_ITEM_CLASS, WORD_COUNT_ATTRIBUTE, YRN_ID_ATTRIBUTE } = AppConstants
/** In px. If there is no word at the top edge of a heading, the search is repeated this much further down. */
const HEADING_RETRY_DISTANCE = 20

const noFootnote = ':not([epub\\:type="footnote"])'
const paragraphSelectors = ['data-ww', WORD_COUNT_ATTRIBUTE, YRN_ID_ATTRIBUTE].map(
  (attribute) => `[${attribute}]${noFootnote}`,
)
/** Matches paragraphs in which each word has an element of its own. */
const wrappedParagraphSelector = '[data-ww]'

const hasAnyClass = (elements: Element[], ...classes: string[]): boolean =>
  elements.some((element) => classes.some((name) => element.classList.contains(name)))

const findParagraphIn = (item: Element | undefined): Element | null => {
  for (const selector of paragraphSelectors) {
    const paragraph = item?.querySelector(selector)
    if (paragraph) return paragraph
  }
  return null
}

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

/**
 * Returns the paragraph at the bottom edge if its text is visible. If only a note above it is visible, returns the
 * previous paragraph.
 */
function findLastVisibleParagraph(paragraph: Element | null, bottom: number): Element | null {
  if (!paragraph || paragraph.getBoundingClientRect().top <= bottom) return paragraph
  let item = paragraph.closest(`.${SCROLL_ITEM_CLASS}`)?.previousElementSibling
  while (item && !findParagraphIn(item)) item = item.previousElementSibling
  return item ? findParagraphIn(item) : paragraph
}

/**
 * Returns the paragraph at the top edge if its text is visible. If only the blank space below it is visible, returns
 * the next paragraph.
 */
function findFirstVisibleParagraph(paragraph: Element | null, { top, bottom }: VisibleArea): Element | null {
  if (!paragraph || paragraph.getBoundingClientRect().bottom > top) return paragraph
  let item = paragraph.closest(`.${SCROLL_ITEM_CLASS}`)?.nextElementSibling
  while (item && !findParagraphIn(item)) item = item.nextElementSibling
  const next = item ? findParagraphIn(item) : null
  return next && next.getBoundingClientRect().top < bottom ? next : paragraph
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

function describeFailure(store: AppStore, x: number, y: number, edge: Edge, elements: Element[]): string {
  const rendered = [...document.querySelectorAll(wrappedParagraphSelector)]
  return [
    "Can't calculate reading area",
    `x: ${x}`,
    `y: ${y}`,
    `side: ${edge}`,
    `window: ${innerWidth} ${innerHeight}`,
    `scroll position: ${store.getters['PublicationStore/getScrollTopAbsolutePos']()}`,
    `insets: ${Utils.getSafeAreaInsetTop()} ${Utils.getSafeAreaInsetBottom()}`,
    `publication: ${store.getters['OpenParameterStore/getPublicationId']}`,
    `selectors: ${paragraphSelectors}`,
    `paragraphs: ${rendered[0]?.id}-${rendered.at(-1)?.id}`,
    `classes: ${elements.map(({ className }) => className).join(' / ')}`,
  ].join('\n')
}

interface EdgeParagraph {
  /** Null if there is no paragraph at the edge. */
  paragraph: Element | null
  /** Where to look for the word, in px from the top of the window. */
  y: number
  /** True if the first word of the paragraph is certainly visible. It is returned if no word is found at the edge. */
  isFirstWordVisible: boolean
}

/**
 * Finds the first visible paragraph (for the top edge) or the last one (for the bottom edge). `elements` are the
 * elements at this edge. Returns undefined if only the book header is visible.
 */
function findParagraphAtEdge(
  { getters }: AppStore,
  area: VisibleArea,
  edge: Edge,
  elements: Element[],
): EdgeParagraph | undefined {
  const publicationId = getters['OpenParameterStore/getPublicationId']
  if (hasAnyClass(elements, META_BLOCK_CLASS, META_BLOCK_WRAPPER_CLASS)) {
    // The text starts below the book header.
    const first = document.getElementById(getters['PublicationStore/getFirstContentParagraph'](publicationId))
    if (!first)
      return edge === 'top' ? undefined : { paragraph: null, y: area.bottom, isFirstWordVisible: false }
    const y = Math.round(first.getBoundingClientRect().top) + Utils.getSafeAreaInsetBottom()
    return y > area.bottom ? undefined : { paragraph: first, y, isFirstWordVisible: true }
  }
  let paragraph: Element | null
  let isFirstWordVisible = false
  if (hasAnyClass(elements, SUGGESTED_BLOCK_CLASS, LAST_PARA)) {
    // This is the end of the book.
    const last = getters['PublicationStore/getLastContentParagraph'](publicationId)
    paragraph = last ? document.getElementById(last) : null
  } else {
    const found = findParagraphIn(elements.find(({ classList }) => classList.contains(SCROLL_ITEM_CLASS)))
    paragraph =
      edge === 'top' ? findFirstVisibleParagraph(found, area) : findLastVisibleParagraph(found, area.bottom)
    isFirstWordVisible = paragraph !== found
  }
  // The first visible paragraph can start below the top edge.
  const y =
    edge === 'top' && paragraph ? Math.max(area.top, paragraph.getBoundingClientRect().top) : area[edge]
  return { paragraph, y, isFirstWordVisible }
}

/**
 * Finds the first visible word (for the top edge) or the last one (for the bottom edge). Returns undefined if only the
 * book header is visible.
 */
export function findWordAtEdge(store: AppStore, area: VisibleArea, edge: Edge): TextPosition | undefined {
  const { centerX } = area
  const isAreaKnown = Number.isFinite(centerX) && Number.isFinite(area[edge])
  const elements = isAreaKnown ? document.elementsFromPoint(centerX, area[edge]) : []
  const found = findParagraphAtEdge(store, area, edge, elements)
  if (!found) return undefined
  let { paragraph, y } = found
  if (!paragraph && edge === 'bottom') {
    // There is only blank space at the bottom edge, so the last paragraph ends above it.
    paragraph = [...document.querySelectorAll(wrappedParagraphSelector)].at(-1) ?? null
    if (paragraph) y = Math.round(paragraph.getBoundingClientRect().bottom)
  }
  if (!paragraph) {
    const error = new Error(describeFailure(store, centerX, y, edge, elements))
    throw Object.assign(error, { type: ErrorTypes.CANCEL_CALC_READING_AREA })
  }

  const words = getWordOffsets(store, paragraph)
  const lineX = getLineStartOrEndX(paragraph, edge, centerX)
  const isTop = edge === 'top'
  const word =
    findWordAt(words, paragraph, lineX, y) ??
    (isTop && ContentDomUtils.isHeader(paragraph)
      ? findWordAt(words, paragraph, lineX, y + HEADING_RETRY_DISTANCE)
      : undefined) ??
    (isTop && found.isFirstWordVisible ? words[0] : words.at(-1))
  return { element: paragraph, stableCharOffset: word ?? [0, 0] }
}
