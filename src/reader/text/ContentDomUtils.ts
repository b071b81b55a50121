import { AppConstants } from '@/core/constants/AppConstants'
import {
  deserialize,
  InTextLocator,
  InTextRangeLocator,
  ParagraphLocator,
  PublicationStartLocator,
  RangeLocator,
  type PublicationLocator,
} from '@/reader/text/LocatorModel'
import type { BlockPosition } from '@/reader/text/SelectionStringUtils'

const PARAGRAPH_PREFIX = 'para_'
const CONTENT = '[data-before]'
const META = '[data-meta]'
const HEADERS = ['.header', '.yrn-header', '.yrn-title']
const PUBLICATION_HEADER = '.book-info-box'
const ANNOTATION_ID = 'data-annotation-id'
const BOOKMARK_ID = 'data-bookmark-id'

interface Point {
  clientX: number
  clientY: number
}

/** A pointer or touch event, or what a gesture library puts around it. */
interface PointSource extends Partial<Point> {
  originalEvent?: PointSource
  pointers?: Point[]
  targetTouches?: ArrayLike<Point>
  changedTouches?: ArrayLike<Point>
}

type Selection = PublicationLocator | BlockPosition

// Ids come from links, hence no selector is made of them.
const findByAttribute = (root: ParentNode, name: string, value: string): Element | null =>
  [...root.querySelectorAll(`[${name}]`)].find((element) => element.getAttribute(name) === value) ?? null

const getSequence = (root: ParentNode): Element[] => [...root.querySelectorAll(`[id^="${PARAGRAPH_PREFIX}"]`)]

const getScope = (selector?: string): ParentNode =>
  (selector === undefined ? null : document.querySelector(selector)) ?? document

const isContent = (element: Element): boolean => element.matches(CONTENT)

function getParagraphById(id: string, root: ParentNode = document): HTMLElement | null {
  if (id.startsWith(PARAGRAPH_PREFIX)) throw new Error(`Attempt to use prefixed id ${id}`)
  return root.querySelector<HTMLElement>(`#${CSS.escape(PARAGRAPH_PREFIX + id)}`)
}

const getPublicationHeaderElement = (root: ParentNode = document): HTMLElement | null =>
  root.querySelector<HTMLElement>(PUBLICATION_HEADER)

function getElementByLocator(locator: Selection, root: ParentNode = document): HTMLElement | null {
  if (locator instanceof ParagraphLocator) return getParagraphById(locator.paragraphId, root)
  if (locator instanceof PublicationStartLocator) return getPublicationHeaderElement()
  if ('logicalCharOffset' in locator) return null
  throw new Error(`Cannot fetch element by non-paragraph locator: [${locator.serialize()}]`)
}

const getPrefixedParagraphId = (range: RangeLocator | null | undefined): string | null =>
  range?.startLocator instanceof ParagraphLocator ? range.startLocator.prefixedParagraphId : null

const getParagraphElements = (root: ParentNode): HTMLElement[] => [
  ...root.querySelectorAll<HTMLElement>(CONTENT),
]

function getNeighbour(element: Element, step: 1 | -1, scopeSelector?: string): Element | null {
  const sequence = getSequence(getScope(scopeSelector))
  const index = sequence.findIndex(({ id }) => id === element.id)
  return (index < 0 && step < 0 ? undefined : sequence[index + step]) ?? null
}

/** The content paragraphs from the start to the end element; the end element itself is always among them. */
function getParagraphElementsInRange(start: Element, end: Element, scopeSelector?: string): Element[] {
  if (start === end) return [end]
  const sequence = getSequence(getScope(scopeSelector))
  const first = sequence.findIndex(({ id }) => id === start.id)
  const walk = first < 0 ? [start, ...sequence] : sequence.slice(first)
  const last = walk.findIndex(({ id }) => id === end.id)
  if (last < 0) {
    throw new Error(
      `Failed to collect paragraphs in range: startParagraph [${start.id}], endParagraph [${end.id}]`,
    )
  }
  return [...walk.slice(0, last).filter(isContent), end]
}

const getParaNum = (prefixedId: string): number => parseInt(prefixedId.slice(PARAGRAPH_PREFIX.length), 10)

function getParagraphIdsInRange({ startLocator, endLocator }: RangeLocator): string[] {
  if (!(startLocator instanceof ParagraphLocator) || !(endLocator instanceof ParagraphLocator)) return []
  const first = Number(startLocator.paragraphId)
  const count = Number(endLocator.paragraphId) - first + 1
  return Array.from({ length: count > 0 ? count : 0 }, (_, index) => `${PARAGRAPH_PREFIX}${first + index}`)
}

const getBlockIdFromPara = (element?: Element | null): string | null =>
  element?.getAttribute(AppConstants.YRN_ID_ATTRIBUTE) ?? null

const findParaIdByBlockId = (blockId: string, root: ParentNode = document): string | undefined =>
  findByAttribute(root, AppConstants.YRN_ID_ATTRIBUTE, blockId)?.id

function getParaIdByBlockId(blockId: string, root?: ParentNode): string {
  const id = findParaIdByBlockId(blockId, root)
  if (id === undefined) throw new Error(`Paragraph with blockId ${blockId} not found`)
  return id
}

function getChapterIdByLocator(locator: PublicationLocator): string | null {
  if (locator instanceof PublicationStartLocator) return null
  const element = getElementByLocator(locator)
  const sequence = getSequence(document)
  const opening = sequence
    .slice(0, sequence.findIndex(({ id }) => id === element?.id) + 1)
    .findLast((paragraph) => paragraph.hasAttribute('data-chapter'))
  return opening?.getAttribute('data-chapter') ?? null
}

/** The form in which a paragraph to open at is compared and shown; a locator's text stays as it is. */
function prefixedParaIdToLocator(text: string, endOffset = 1): string {
  if (!text.includes(PARAGRAPH_PREFIX)) return text
  return new InTextRangeLocator(new InTextLocator(text, 0), new InTextLocator(text, endOffset)).serialize()
}

function locatorToParaId(text: string): string {
  if (text.includes(PARAGRAPH_PREFIX)) return text
  const locator = deserialize(text)
  return (locator instanceof RangeLocator && getPrefixedParagraphId(locator)) || ''
}

const getWordSpans = (paragraph: Element): Element[] => [...paragraph.querySelectorAll('[data-wi]')]

const lengthOf = (element: Element): number => element.textContent.length

function getLocatorByWordElement(word: Element): string {
  const paragraph = word.closest('[data-ww]')
  const paragraphNumber = /\d+/.exec(paragraph?.id ?? '')?.[0]
  if (!paragraph || !paragraphNumber) throw new Error('The word stands in no wrapped paragraph')
  const spans = getWordSpans(paragraph)
  const start = spans.slice(0, spans.indexOf(word)).reduce((sum, span) => sum + lengthOf(span), 0)
  return `${paragraphNumber}.${start}.${start + lengthOf(word)}`
}

/** The word span at the range's start, looked up in the range's last paragraph. */
function getWordDomWrapper(range: PublicationLocator): Element | null | undefined {
  const paragraph = range instanceof InTextRangeLocator && getParagraphById(range.endLocator.paragraphId)
  if (!paragraph) return null
  const spans = getWordSpans(paragraph)
  let offset = 0
  for (const span of spans) {
    if (offset === range.startLocator.logicalCharOffset) return span
    offset += lengthOf(span)
  }
  return offset === range.startLocator.logicalCharOffset ? spans.at(-1) : undefined
}

function getCoordinatesFromEvent(event: PointSource): Point {
  const original = event.originalEvent ?? event
  const { pointers, targetTouches, changedTouches } = original
  const point: Partial<Point> = pointers?.[0] ?? targetTouches?.[0] ?? changedTouches?.[0] ?? original
  return { clientX: point.clientX ?? 0, clientY: point.clientY ?? 0 }
}

const getNotaWrapperRect = (): DOMRect | undefined =>
  document.querySelector('.nota-wrapper')?.getBoundingClientRect()

function isElementInEventPath(idOrClass: string, event: Event & PointSource): boolean {
  const path = event.composedPath()
  const { clientX, clientY } = getCoordinatesFromEvent(event)
  return (path.length ? path : document.elementsFromPoint(clientX, clientY)).some(
    (target) =>
      target instanceof Element && (target.id === idOrClass || target.classList.contains(idOrClass)),
  )
}

/** How the book's markup names its paragraphs, blocks and chapters, read from the live page. */
export const ContentDomUtils = {
  getContentElementSelector: (): string => CONTENT,
  getFirstParagraphSelector: (): string => '.paragraph-first',
  getLastParagraphSelector: (): string => '.paragraph-last',
  getPublicationHeaderSelector: (): string => PUBLICATION_HEADER,
  getMetaElementSelector: (): string => META,
  getMetaMarker: (): string => 'data-meta',
  getHeaderSelectors: (): string[] => [...HEADERS],
  getAnnotationIdMarker: (): string => ANNOTATION_ID,
  getBookmarkIdMarker: (): string => BOOKMARK_ID,
  /** What the reader has marked: highlights, notes and bookmarks. */
  getMarkSelector: (): string => `[${ANNOTATION_ID}], [${BOOKMARK_ID}]`,

  isContent,
  isHeader: (element: Element): boolean => element.matches(HEADERS.join()),
  isFirstParagraph: (element: Element): boolean => element.matches('.paragraph-first'),
  isLastParagraph: (element: Element): boolean => element.matches('.paragraph-last'),
  isMeta: (element: Element): boolean => element.matches(META),
  isParentMeta: (element: Element): boolean => element.closest(META) !== null,

  getParagraphId: (element: Element): string => element.id.slice(PARAGRAPH_PREFIX.length),
  getParagraphById,
  getElementByLocator,
  getPrefixedParagraphId,
  getParaDomWrapper: (range: RangeLocator | null | undefined): HTMLElement | null => {
    const id = getPrefixedParagraphId(range)
    return id === null ? null : document.getElementById(id)
  },
  getParaByRangeLocator: (range: RangeLocator | null | undefined): HTMLElement | null =>
    range?.endLocator instanceof ParagraphLocator
      ? document.getElementById(range.endLocator.prefixedParagraphId)
      : null,
  getPublicationHeaderElement,

  getParagraphElements,
  getFirstLoadedParagraph: (root: ParentNode): HTMLElement | undefined => getParagraphElements(root)[0],
  getLastLoadedParagraph: (root: ParentNode): HTMLElement | undefined => getParagraphElements(root).at(-1),
  getNextParagraph: (element: Element, scopeSelector?: string): Element | null =>
    getNeighbour(element, 1, scopeSelector),
  getPreviousParagraph: (element: Element, scopeSelector?: string): Element | null =>
    getNeighbour(element, -1, scopeSelector),
  getParagraphElementsInRange,
  getParagraphIdsInRange,
  getMetaElements: (element: Element): Element[] => [...element.querySelectorAll(META)],

  getBlockIdFromPara,
  getBlockIdByParaId: (paragraphId: string): string | null =>
    getBlockIdFromPara(getParagraphById(paragraphId)),
  getBlockIdByLocator: (locator: PublicationLocator): string | null =>
    getBlockIdFromPara(getElementByLocator(locator)),
  findParaIdByBlockId,
  getParaIdByBlockId,
  getChapterIdByLocator,
  getParaNumFromPara: (element?: Element | null): string =>
    element?.querySelector('.block-num')?.getAttribute('data-id') ?? '',

  getParaNum,
  prefixedParaIdToLocator,
  locatorToParaId,
  getLocatorByWordElement,
  getWordDomWrapper,

  getCoordinatesFromEvent,
  getNotaWrapperRect,
  getElTopPosition: (element: Element): number =>
    element.getBoundingClientRect().top - (getNotaWrapperRect()?.top ?? 0),
  isElementInEventPath,
  checkClassByCoordinate: (className: string, x: number, y: number): boolean =>
    document.elementsFromPoint(x, y).some((element) => element.classList.contains(className)),
}
