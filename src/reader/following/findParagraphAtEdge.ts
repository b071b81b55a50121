import { AppConstants } from '@/core/constants/AppConstants'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { AppStore } from '@/core/readerStore'
import { Utils } from '@/core/utilities/Utils'
import type { VisibleArea } from '@/reader/publication/scrolling/ScrollStrategy'

export type Edge = 'top' | 'bottom'

export interface EdgeParagraph {
  paragraph: Element
  /**
   * The height at which `findWordAtEdge` looks for the first or last visible word, in px from the top of the window.
   */
  y: number
  /**
   * True if the paragraph begins below the top edge. If there is no word at `y`, the caller then uses its first word.
   */
  isFirstWordVisible: boolean
}

const { META_BLOCK_CLASS, META_BLOCK_WRAPPER_CLASS, SUGGESTED_BLOCK_CLASS, LAST_PARA } = AppConstants
const { SCROLL_ITEM_CLASS, WORD_COUNT_ATTRIBUTE, YRN_ID_ATTRIBUTE } = AppConstants

/** Attribute of paragraphs in which each word has an element of its own. */
const WRAPPED_WORDS_ATTRIBUTE = 'data-ww'

const noFootnote = ':not([epub\\:type="footnote"])'
/** Match the paragraph in an item of the text. The next selector is only used if the previous one finds nothing. */
const paragraphSelectors = [WRAPPED_WORDS_ATTRIBUTE, WORD_COUNT_ATTRIBUTE, YRN_ID_ATTRIBUTE].map(
  (attribute) => `[${attribute}]${noFootnote}`,
)

const listWrappedParagraphs = (): Element[] => [...document.querySelectorAll(`[${WRAPPED_WORDS_ATTRIBUTE}]`)]

const hasAnyClass = (elements: Element[], ...classes: string[]): boolean =>
  elements.some((element) => classes.some((name) => element.classList.contains(name)))

function findParagraphIn(item: Element | undefined): Element | null {
  for (const selector of paragraphSelectors) {
    const paragraph = item?.querySelector(selector)
    if (paragraph) return paragraph
  }
  return null
}

function findNeighbour(
  paragraph: Element,
  sibling: 'previousElementSibling' | 'nextElementSibling',
): Element | null {
  let item = paragraph.closest(`.${SCROLL_ITEM_CLASS}`)?.[sibling]
  while (item) {
    const neighbour = findParagraphIn(item)
    if (neighbour) return neighbour
    item = item[sibling]
  }
  return null
}

/**
 * Returns the paragraph at the top edge if its text is visible. If only the blank space below it is visible, returns
 * the next paragraph.
 */
function findFirstVisibleParagraph(paragraph: Element, { top, bottom }: VisibleArea): Element {
  if (paragraph.getBoundingClientRect().bottom > top) return paragraph
  const next = findNeighbour(paragraph, 'nextElementSibling')
  return next && next.getBoundingClientRect().top < bottom ? next : paragraph
}

/**
 * Returns the paragraph at the bottom edge if its text is visible. If only a note above it is visible, returns the
 * previous paragraph.
 */
function findLastVisibleParagraph(paragraph: Element, { bottom }: VisibleArea): Element {
  if (paragraph.getBoundingClientRect().top <= bottom) return paragraph
  return findNeighbour(paragraph, 'previousElementSibling') ?? paragraph
}

/** Finds the first paragraph of the book, which is below the book header. */
function findFirstParagraph({ getters }: AppStore): EdgeParagraph | undefined {
  const publicationId = getters['OpenParameterStore/getPublicationId']
  const paragraph = document.getElementById(
    getters['PublicationStore/getFirstContentParagraph'](publicationId),
  )
  if (!paragraph) return undefined
  // The inset is 0 except on phones with a bar at the bottom of the screen. There, the paragraph counts as visible only
  // if at least this much of it is visible.
  const y = Math.round(paragraph.getBoundingClientRect().top) + Utils.getSafeAreaInsetBottom()
  return { paragraph, y, isFirstWordVisible: true }
}

function findLastParagraph({ getters }: AppStore): Element | null {
  const publicationId = getters['OpenParameterStore/getPublicationId']
  const paraId = getters['PublicationStore/getLastContentParagraph'](publicationId)
  return paraId ? document.getElementById(paraId) : null
}

/** Finds the first or last visible paragraph, starting from the elements at the top or bottom edge. */
function findVisibleParagraph(
  elements: Element[],
  store: AppStore,
  area: VisibleArea,
  edge: Edge,
): EdgeParagraph | undefined {
  const isAtBookEnd = hasAnyClass(elements, SUGGESTED_BLOCK_CLASS, LAST_PARA)
  const paragraphAtEdge = isAtBookEnd
    ? findLastParagraph(store)
    : findParagraphIn(elements.find(({ classList }) => classList.contains(SCROLL_ITEM_CLASS)))
  if (!paragraphAtEdge) return undefined
  const isTop = edge === 'top'
  const findVisible = isTop ? findFirstVisibleParagraph : findLastVisibleParagraph
  const paragraph = isAtBookEnd ? paragraphAtEdge : findVisible(paragraphAtEdge, area)
  // The first visible paragraph can start below the top edge.
  const y = isTop ? Math.max(area.top, paragraph.getBoundingClientRect().top) : area.bottom
  // If the text of the paragraph at the top edge is not visible, `findFirstVisibleParagraph` has returned the next one.
  const isBelowTopEdge = isTop && paragraph !== paragraphAtEdge
  return { paragraph, y, isFirstWordVisible: isBelowTopEdge }
}

/** Finds the last rendered paragraph. Used if there is only blank space at the bottom edge. */
function findLastRenderedParagraph(): EdgeParagraph | undefined {
  const paragraph = listWrappedParagraphs().at(-1)
  if (!paragraph) return undefined
  const y = Math.round(paragraph.getBoundingClientRect().bottom)
  return { paragraph, y, isFirstWordVisible: false }
}

function createNotFoundError(store: AppStore, area: VisibleArea, edge: Edge, elements: Element[]): Error {
  const rendered = listWrappedParagraphs()
  const message = [
    "Can't calculate reading area",
    `x: ${area.centerX}`,
    `y: ${area[edge]}`,
    `side: ${edge}`,
    `window: ${innerWidth} ${innerHeight}`,
    `scroll position: ${store.getters['PublicationStore/getScrollTopAbsolutePos']()}`,
    `insets: ${Utils.getSafeAreaInsetTop()} ${Utils.getSafeAreaInsetBottom()}`,
    `publication: ${store.getters['OpenParameterStore/getPublicationId']}`,
    `selectors: ${paragraphSelectors}`,
    `paragraphs: ${rendered[0]?.id}-${rendered.at(-1)?.id}`,
    `classes: ${elements.map(({ className }) => className).join(' / ')}`,
  ].join('\n')
  return Object.assign(new Error(message), { type: ErrorTypes.CANCEL_CALC_READING_AREA })
}

/**
 * Finds the first visible paragraph (for the top edge) or the last one (for the bottom edge). Returns undefined if only
 * the book header is visible, and throws an error if there is no paragraph for another reason.
 */
export function findParagraphAtEdge(
  store: AppStore,
  area: VisibleArea,
  edge: Edge,
): EdgeParagraph | undefined {
  const { centerX } = area
  const isAreaKnown = Number.isFinite(centerX) && Number.isFinite(area[edge])
  const elements = isAreaKnown ? document.elementsFromPoint(centerX, area[edge]) : []
  if (hasAnyClass(elements, META_BLOCK_CLASS, META_BLOCK_WRAPPER_CLASS)) {
    const firstParagraph = findFirstParagraph(store)
    if (firstParagraph) return firstParagraph.y > area.bottom ? undefined : firstParagraph
    // The beginning of the text is not rendered.
    if (edge === 'top') return undefined
  } else {
    const visibleParagraph = findVisibleParagraph(elements, store, area, edge)
    if (visibleParagraph) return visibleParagraph
  }
  const lastParagraph = edge === 'bottom' ? findLastRenderedParagraph() : undefined
  if (!lastParagraph) throw createNotFoundError(store, area, edge, elements)
  return lastParagraph
}
