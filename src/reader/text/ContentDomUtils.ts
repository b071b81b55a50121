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
import {
  checkClassByCoordinate,
  getCoordinatesFromEvent,
  isElementInEventPath,
} from '@/reader/text/pointerPosition'
import type { BlockPosition } from '@/reader/text/SelectionStringUtils'
import { getLocatorByWordElement, getWordDomWrapper } from '@/reader/text/wordSpans'

const PARAGRAPH_PREFIX = 'para_'
/** Matches the paragraphs that contain text. */
const CONTENT_SELECTOR = '[data-before]'
/** Matches elements whose text is not part of the book, such as footnote marks. */
const META_SELECTOR = '[data-meta]'
const HEADER_SELECTORS = ['.header', '.yrn-header', '.yrn-title']
const PUBLICATION_HEADER_SELECTOR = '.book-info-box'
const ANNOTATION_ID_ATTRIBUTE = 'data-annotation-id'
const BOOKMARK_ID_ATTRIBUTE = 'data-bookmark-id'

type AnyPosition = PublicationLocator | BlockPosition

// Compares the values, because ids from links can contain characters that are not allowed in a selector.
const findByAttribute = (root: ParentNode, name: string, value: string): Element | null =>
  [...root.querySelectorAll(`[${name}]`)].find((element) => element.getAttribute(name) === value) ?? null

/** Returns all elements with a paragraph id: those with text, but also headers, images and the like. */
const getElementsWithParagraphId = (root: ParentNode): Element[] => [
  ...root.querySelectorAll(`[id^="${PARAGRAPH_PREFIX}"]`),
]

/** Returns the element in which to search: the first match of the selector, else the whole page. */
const getScope = (selector?: string): ParentNode =>
  (selector === undefined ? null : document.querySelector(selector)) ?? document

const isContent = (element: Element): boolean => element.matches(CONTENT_SELECTOR)

/** Finds a paragraph by its id without the prefix "para_". */
function getParagraphById(id: string, root: ParentNode = document): HTMLElement | null {
  if (id.startsWith(PARAGRAPH_PREFIX)) throw new Error(`Attempt to use prefixed id ${id}`)
  return root.querySelector<HTMLElement>(`#${CSS.escape(PARAGRAPH_PREFIX + id)}`)
}

const getPublicationHeaderElement = (root: ParentNode = document): HTMLElement | null =>
  root.querySelector<HTMLElement>(PUBLICATION_HEADER_SELECTOR)

/**
 * Returns the paragraph of a position. For the start of the publication, returns the book header, even if it is outside
 * `root`.
 */
function getElementByLocator(locator: AnyPosition, root: ParentNode = document): HTMLElement | null {
  if (locator instanceof ParagraphLocator) return getParagraphById(locator.paragraphId, root)
  if (locator instanceof PublicationStartLocator) return getPublicationHeaderElement()
  // A `BlockPosition` has no paragraph id.
  if ('logicalCharOffset' in locator) return null
  throw new Error(`Cannot fetch element by non-paragraph locator: [${locator.serialize()}]`)
}

/** Returns the id of the paragraph in which a range starts, such as "para_12". */
const getPrefixedParagraphId = (range: RangeLocator | null | undefined): string | null =>
  range?.startLocator instanceof ParagraphLocator ? range.startLocator.prefixedParagraphId : null

const getParagraphElements = (root: ParentNode): HTMLElement[] => [
  ...root.querySelectorAll<HTMLElement>(CONTENT_SELECTOR),
]

function findNeighbour(element: Element, step: 1 | -1, scopeSelector?: string): Element | null {
  const elements = getElementsWithParagraphId(getScope(scopeSelector))
  // An element without a paragraph id has the index -1, so it is followed by the first paragraph.
  const index = elements.findIndex(({ id }) => id === element.id)
  return elements[index + step] ?? null
}

/** Returns the paragraphs with text from the start to the end element, and always the end element itself. */
function getParagraphElementsInRange(start: Element, end: Element, scopeSelector?: string): Element[] {
  if (start === end) return [end]
  const elements = getElementsWithParagraphId(getScope(scopeSelector))
  const first = elements.findIndex(({ id }) => id === start.id)
  // As in `findNeighbour`, an element that is not in the list is followed by the first paragraph.
  const elementsFromStart = first < 0 ? [start, ...elements] : elements.slice(first)
  const last = elementsFromStart.findIndex(({ id }) => id === end.id)
  if (last < 0) {
    throw new Error(
      `Failed to collect paragraphs in range: startParagraph [${start.id}], endParagraph [${end.id}]`,
    )
  }
  return [...elementsFromStart.slice(0, last).filter(isContent), end]
}

/** Converts "para_12" to 12. The number that the book shows can be another one: see `getParaNumFromPara`. */
const getParaNum = (prefixedId: string): number => parseInt(prefixedId.slice(PARAGRAPH_PREFIX.length), 10)

/** Returns the ids of all paragraphs in a range, such as "para_12". They need not be in the page. */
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

/** Returns the id of the chapter that contains a position, or null before the first chapter. */
function getChapterIdByLocator(locator: PublicationLocator): string | null {
  if (locator instanceof PublicationStartLocator) return null
  const element = getElementByLocator(locator)
  const elements = getElementsWithParagraphId(document)
  const chapterStart = elements
    .slice(0, elements.findIndex(({ id }) => id === element?.id) + 1)
    .findLast((paragraph) => paragraph.hasAttribute('data-chapter'))
  return chapterStart?.getAttribute('data-chapter') ?? null
}

/** Converts "para_12" to "12.0.1", the locator of its first character. Returns other locators unchanged. */
function prefixedParaIdToLocator(text: string, endOffset = 1): string {
  if (!text.includes(PARAGRAPH_PREFIX)) return text
  return new InTextRangeLocator(new InTextLocator(text, 0), new InTextLocator(text, endOffset)).serialize()
}

/** Converts the range "12.7.9" to "para_12". Returns "" for a locator that is not a range. */
function locatorToParaId(text: string): string {
  if (text.includes(PARAGRAPH_PREFIX)) return text
  const locator = deserialize(text)
  return (locator instanceof RangeLocator && getPrefixedParagraphId(locator)) || ''
}

const getNotaWrapperRect = (): DOMRect | undefined =>
  document.querySelector('.nota-wrapper')?.getBoundingClientRect()

/** Finds paragraphs, blocks and chapters in the page by the attributes and classes of the book's markup. */
export const ContentDomUtils = {
  getContentElementSelector: (): string => CONTENT_SELECTOR,
  getFirstParagraphSelector: (): string => '.paragraph-first',
  getLastParagraphSelector: (): string => '.paragraph-last',
  getPublicationHeaderSelector: (): string => PUBLICATION_HEADER_SELECTOR,
  getMetaElementSelector: (): string => META_SELECTOR,
  getMetaMarker: (): string => 'data-meta',
  getHeaderSelectors: (): string[] => [...HEADER_SELECTORS],
  getAnnotationIdMarker: (): string => ANNOTATION_ID_ATTRIBUTE,
  getBookmarkIdMarker: (): string => BOOKMARK_ID_ATTRIBUTE,
  /** Matches the marks of the user's annotations and bookmarks. */
  getMarkSelector: (): string => `[${ANNOTATION_ID_ATTRIBUTE}], [${BOOKMARK_ID_ATTRIBUTE}]`,

  isContent,
  isHeader: (element: Element): boolean => element.matches(HEADER_SELECTORS.join()),
  isFirstParagraph: (element: Element): boolean => element.matches('.paragraph-first'),
  isLastParagraph: (element: Element): boolean => element.matches('.paragraph-last'),
  isMeta: (element: Element): boolean => element.matches(META_SELECTOR),
  isParentMeta: (element: Element): boolean => element.closest(META_SELECTOR) !== null,

  getParagraphId: (element: Element): string => element.id.slice(PARAGRAPH_PREFIX.length),
  getParagraphById,
  getElementByLocator,
  getPrefixedParagraphId,
  /** Returns the paragraph in which a range starts. */
  getParaDomWrapper: (range: RangeLocator | null | undefined): HTMLElement | null => {
    const id = getPrefixedParagraphId(range)
    return id === null ? null : document.getElementById(id)
  },
  /** Returns the paragraph in which a range ends. */
  getParaByRangeLocator: (range: RangeLocator | null | undefined): HTMLElement | null =>
    range?.endLocator instanceof ParagraphLocator
      ? document.getElementById(range.endLocator.prefixedParagraphId)
      : null,
  getPublicationHeaderElement,

  getParagraphElements,
  getFirstLoadedParagraph: (root: ParentNode): HTMLElement | undefined => getParagraphElements(root)[0],
  getLastLoadedParagraph: (root: ParentNode): HTMLElement | undefined => getParagraphElements(root).at(-1),
  getNextParagraph: (element: Element, scopeSelector?: string): Element | null =>
    findNeighbour(element, 1, scopeSelector),
  getPreviousParagraph: (element: Element, scopeSelector?: string): Element | null =>
    findNeighbour(element, -1, scopeSelector),
  getParagraphElementsInRange,
  getParagraphIdsInRange,
  getMetaElements: (element: Element): Element[] => [...element.querySelectorAll(META_SELECTOR)],

  getBlockIdFromPara,
  getBlockIdByParaId: (paragraphId: string): string | null =>
    getBlockIdFromPara(getParagraphById(paragraphId)),
  getBlockIdByLocator: (locator: PublicationLocator): string | null =>
    getBlockIdFromPara(getElementByLocator(locator)),
  findParaIdByBlockId,
  getParaIdByBlockId,
  getChapterIdByLocator,
  /** Returns the paragraph number that the book shows, such as "12" or "IV". */
  getParaNumFromPara: (element?: Element | null): string =>
    element?.querySelector('.block-num')?.getAttribute('data-id') ?? '',

  getParaNum,
  prefixedParaIdToLocator,
  locatorToParaId,
  getLocatorByWordElement,
  getWordDomWrapper,

  getCoordinatesFromEvent,
  getNotaWrapperRect,
  /** Returns how far an element is below the top of the text (`.nota-wrapper`), in px. */
  getElTopPosition: (element: Element): number =>
    element.getBoundingClientRect().top - (getNotaWrapperRect()?.top ?? 0),
  isElementInEventPath,
  checkClassByCoordinate,
}
