import { AppConstants } from '@/core/constants/AppConstants'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { AppStore } from '@/core/readerStore'
import { Utils } from '@/core/utilities/Utils'
import type { VisibleArea } from '@/reader/publication/scrolling/ScrollStrategy'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { extractContent } from '@/reader/text/paragraphText'
import type { PointPosition } from '@/reader/text/PointLocatorUtils'
import { collectWordsStableOffsets, type OffsetPair } from '@/reader/text/stableOffsets'
import { WordElementUtils } from '@/reader/text/WordElementUtils'

export type Side = 'top' | 'bottom'

const { META_BLOCK_CLASS, META_BLOCK_WRAPPER_CLASS, SUGGESTED_BLOCK_CLASS, LAST_PARA } = AppConstants
const { SCROLL_ITEM_CLASS, WORD_COUNT_ATTRIBUTE, YRN_ID_ATTRIBUTE } = AppConstants
const HEADER_RETRY = 20

const noFootnote = ':not([epub\\:type="footnote"])'
const paragraphSelectors = ['data-ww', WORD_COUNT_ATTRIBUTE, YRN_ID_ATTRIBUTE].map(
  (attribute) => `[${attribute}]${noFootnote}`,
)
const wrappedParagraph = '[data-ww]'

const hasClass = (elements: Element[], ...classes: string[]): boolean =>
  elements.some((element) => classes.some((name) => element.classList.contains(name)))

const findParagraph = (item: Element | undefined): Element | null => {
  for (const selector of paragraphSelectors) {
    const paragraph = item?.querySelector(selector)
    if (paragraph) return paragraph
  }
  return null
}

function getWords(store: AppStore, paragraph: Element): OffsetPair[] {
  const publicationId = store.getters['OpenParameterStore/getPublicationId']
  const paraId = paragraph.id
  const known = store.getters['PublicationStore/getParaWordsStableOffsets'](publicationId, paraId)
  if (known) return known
  const wordsStableOffsets = collectWordsStableOffsets(extractContent(paragraph))
  store.commit('PublicationStore/setWordsStableOffsets', { publicationId, paraId, wordsStableOffsets })
  return wordsStableOffsets
}

/** Where the lower edge cuts what stands above a paragraph, nobody has read that one: the text ends before it. */
function findLastSeen(paragraph: Element | null, y: number): Element | null {
  if (!paragraph || paragraph.getBoundingClientRect().top <= y) return paragraph
  let item = paragraph.closest(`.${SCROLL_ITEM_CLASS}`)?.previousElementSibling
  while (item && !findParagraph(item)) item = item.previousElementSibling
  return item ? findParagraph(item) : paragraph
}

/** Where the upper edge cuts the blank below a paragraph, the next one is the first that can be read. */
function findFirstSeen(paragraph: Element | null, { top, bottom }: VisibleArea): Element | null {
  if (!paragraph || paragraph.getBoundingClientRect().bottom > top) return paragraph
  let item = paragraph.closest(`.${SCROLL_ITEM_CLASS}`)?.nextElementSibling
  while (item && !findParagraph(item)) item = item.nextElementSibling
  const next = item ? findParagraph(item) : null
  return next && next.getBoundingClientRect().top < bottom ? next : paragraph
}

/** Where the first line begins, or the last one ends. */
function getProbe(paragraph: Element, side: Side, otherwise: number): number {
  const { left, right } = paragraph.getBoundingClientRect()
  const isLtr = (paragraph.closest(AppConstants.ITEM_SELECTOR)?.getAttribute('dir') ?? 'ltr') === 'ltr'
  return (isLtr === (side === 'top') ? left : right) || otherwise
}

function findWord(words: OffsetPair[], paragraph: Element, x: number, y: number): OffsetPair | undefined {
  const found = WordElementUtils._findWordLocator(paragraph, x, y)
  if (!found) return undefined
  const { startLocator, endLocator } = found
  return words.find(
    ([start, end]) => start === startLocator.logicalCharOffset && end === endLocator.logicalCharOffset,
  )
}

function describe(store: AppStore, x: number, y: number, side: Side, elements: Element[]): string {
  const drawn = [...document.querySelectorAll(wrappedParagraph)]
  return [
    "Can't calculate reading area",
    `x: ${x}`,
    `y: ${y}`,
    `side: ${side}`,
    `window: ${innerWidth} ${innerHeight}`,
    `scroll position: ${store.getters['PublicationStore/getScrollTopAbsolutePos']()}`,
    `insets: ${Utils.getSafeAreaInsetTop()} ${Utils.getSafeAreaInsetBottom()}`,
    `publication: ${store.getters['OpenParameterStore/getPublicationId']}`,
    `selectors: ${paragraphSelectors}`,
    `paragraphs: ${drawn[0]?.id}-${drawn.at(-1)?.id}`,
    `classes: ${elements.map(({ className }) => className).join(' / ')}`,
  ].join('\n')
}

/** The first or the last word that can be seen; nothing when the header fills the screen. */
export function findVisibleEdge(store: AppStore, area: VisibleArea, side: Side): PointPosition | undefined {
  const { getters } = store
  const x = area.middle
  let y = area[side]
  const elements = Number.isFinite(x) && Number.isFinite(y) ? document.elementsFromPoint(x, y) : []
  const publicationId = getters['OpenParameterStore/getPublicationId']
  const isHeader = hasClass(elements, META_BLOCK_CLASS, META_BLOCK_WRAPPER_CLASS)
  let paragraph: Element | null
  let isWhole = isHeader
  if (isHeader) {
    paragraph = document.getElementById(getters['PublicationStore/getFirstContentParagraph'](publicationId))
    if (paragraph) {
      y = Math.round(paragraph.getBoundingClientRect().top) + Utils.getSafeAreaInsetBottom()
      if (y > area.bottom) return undefined
    } else if (side === 'top') return undefined
  } else if (hasClass(elements, SUGGESTED_BLOCK_CLASS, LAST_PARA)) {
    const last = getters['PublicationStore/getLastContentParagraph'](publicationId)
    paragraph = last ? document.getElementById(last) : null
  } else {
    const found = findParagraph(elements.find(({ classList }) => classList.contains(SCROLL_ITEM_CLASS)))
    paragraph = side === 'top' ? findFirstSeen(found, area) : findLastSeen(found, y)
    isWhole = paragraph !== found
  }
  if (!paragraph && side === 'bottom') {
    paragraph = [...document.querySelectorAll(wrappedParagraph)].at(-1) ?? null
    if (paragraph) y = Math.round(paragraph.getBoundingClientRect().bottom)
  }
  if (!paragraph) {
    const error = new Error(describe(store, x, y, side, elements))
    throw Object.assign(error, { type: ErrorTypes.CANCEL_CALC_READING_AREA })
  }

  const words = getWords(store, paragraph)
  const probe = getProbe(paragraph, side, x)
  const isTop = side === 'top'
  if (isTop && !isHeader) y = Math.max(y, paragraph.getBoundingClientRect().top)
  const word =
    findWord(words, paragraph, probe, y) ??
    (isTop && ContentDomUtils.isHeader(paragraph)
      ? findWord(words, paragraph, probe, y + HEADER_RETRY)
      : undefined) ??
    (isTop && isWhole ? words[0] : words.at(-1))
  return { element: paragraph, stableCharOffset: word ?? [0, 0] }
}
