import { getLogger } from '@/core/logging/Logger'
import { binaryFindIndex } from '@/core/utilities/binaryFindIndex'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import { findWordIndexByLayout } from '@/reader/text/findWordIndexByLayout'
import {
  InTextLocator,
  InTextRangeLocator,
  type PublicationLocator,
  PublicationStartLocator,
} from '@/reader/text/LocatorModel'
import { extractContent } from '@/reader/text/paragraphText'
import { setCorrectPosition } from '@/reader/text/setCorrectPosition'
import { collectWordsStableOffsets, type OffsetPair } from '@/reader/text/stableOffsets'
import { createSegmentFinder, findTextSegments, type TextSegment } from '@/reader/text/textSegments'
import { getNextLocator, getPreviousLocator } from '@/reader/text/wordBoundaries'

/** The position in the text at a point of the window. */
export interface TextPosition {
  /** A paragraph, or null for the start of the publication. */
  element: Element | null
  /**
   * The start and end of a word, a single offset, or null if the element has no text. White space is not counted, as in
   * the `logicalCharOffset` of a locator.
   */
  stableCharOffset: OffsetPair | number | null
}

interface Caret {
  textNode: Text
  realOffset: number
}

/** Only the tests set these options, to compare the results of the different ways to search. */
interface LookupOptions {
  /** Finds the word by its rectangles instead of the browser's caret position. */
  forceLayoutUsage?: boolean
  /** Checks the paragraphs one after the other. Otherwise, a long list is searched with a binary search. */
  forceLinearElementSearch?: boolean
}

const MAX_LINEAR_SEARCH_LENGTH = 7

const logger = getLogger('PointLocatorUtils')

function findCaret(x: number, y: number, container: Element): Caret | undefined {
  const { ownerDocument } = container
  const position = ownerDocument.caretPositionFromPoint?.(x, y)
  // Older web views have only `caretRangeFromPoint`.
  const range = position ? null : ownerDocument.caretRangeFromPoint?.(x, y)
  const textNode = position?.offsetNode ?? range?.startContainer
  if (!(textNode instanceof Text) || !container.contains(textNode.parentElement)) return undefined
  return { textNode, realOffset: position?.offset ?? range?.startOffset ?? 0 }
}

/** Returns whether the bottom of an element is above `y`. Throws an error for an invisible element. */
function endsAbove(element: Element, y: number): boolean {
  const { top, bottom, height } = element.getBoundingClientRect()
  if (height === 0) {
    const message = ` heightless element (${element.outerHTML}) is used in point lookup`
    // The rectangle of an invisible element contains only zeros.
    if (top === 0) throw new Error(`${element.isConnected ? 'Invisible' : 'Detached'}${message}`)
    logger.warn(`Positioned${message}`)
  }
  return bottom < y
}

/** Returns the index of the first element that is at or below `y`, or the length of the list if all are above. */
function findElementIndexAtY(elements: Element[], y: number, forceLinear: boolean): number {
  const reachesY = (element: Element) => !endsAbove(element, y)
  if (!forceLinear && elements.length > MAX_LINEAR_SEARCH_LENGTH) return binaryFindIndex(elements, reachesY)
  const index = elements.findIndex(reachesY)
  return index < 0 ? elements.length : index
}

function endsBeforeCaret({ textNode, end }: TextSegment, caret: Caret): boolean {
  if (textNode === caret.textNode) return end < caret.realOffset
  return (textNode.compareDocumentPosition(caret.textNode) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0
}

/** Returns the offsets of the word at the point, or of the next word if there is none. */
function findWord(paragraph: Element, x: number, y: number, caret?: Caret): OffsetPair | undefined {
  const words = collectWordsStableOffsets(extractContent(paragraph))
  const findSegments = createSegmentFinder(paragraph)
  const index = caret
    ? binaryFindIndex(words, (word) => findSegments(word).some((segment) => !endsBeforeCaret(segment, caret)))
    : findWordIndexByLayout(words.map(findSegments), x, y)
  return words[index]
}

/**
 * Returns the text position at a point of the window, or one near it. `elements` are the paragraphs to search,
 * in document order. `container` is the element that contains them.
 */
function findLogicalPositionByPoint(
  x: number,
  y: number,
  elements: Element[],
  container: Element,
  { forceLayoutUsage = false, forceLinearElementSearch = false }: LookupOptions = {},
): TextPosition {
  const last = elements.at(-1)
  if (!last) throw new Error('Empty elements list')
  const element = elements[findElementIndexAtY(elements, y, forceLinearElementSearch)]
  const isPointBelowText = !element
  if (isPointBelowText)
    return { element: last, stableCharOffset: ContentTextUtils.calculateContentStableLength(last) }
  const isPointAboveElement = element.getBoundingClientRect().top > y
  if (isPointAboveElement) {
    return { element: ContentDomUtils.isFirstParagraph(element) ? null : element, stableCharOffset: 0 }
  }
  if (!ContentDomUtils.isContent(element)) return { element, stableCharOffset: null }
  const word = findWord(element, x, y, forceLayoutUsage ? undefined : findCaret(x, y, container))
  if (word) return { element, stableCharOffset: word }
  // The paragraph has no text, or the point is after its last word. Then the position is the start of the paragraph,
  // except in the last one: there it is the end.
  const offset = element === last ? ContentTextUtils.calculateContentStableLength(last) : 0
  return { element, stableCharOffset: offset }
}

const toOffsetPair = (offset: TextPosition['stableCharOffset']): OffsetPair =>
  Array.isArray(offset) ? offset : [offset ?? 0, offset ?? 0]

/** Converts a position to the locator of its word. A single offset becomes an empty range. */
function convertPositionToRangeLocator(position: TextPosition, elements: Element[]): InTextRangeLocator {
  const id = (position.element ?? elements[0])?.id ?? ''
  const [start, end] = toOffsetPair(position.stableCharOffset)
  return new InTextRangeLocator(new InTextLocator(id, start), new InTextLocator(id, end))
}

/** Converts a position to the locator of the end of its word, or with `useStart`, of the start. */
function convertPositionToScalarLocator(
  { element, stableCharOffset }: TextPosition,
  useStart = false,
): InTextLocator | PublicationStartLocator {
  const [start, end] = toOffsetPair(stableCharOffset)
  return element ? new InTextLocator(element.id, useStart ? start : end) : new PublicationStartLocator()
}

/** Returns the start of the word at a third of the viewport's height, or the first word if the text begins below. */
function getThirdScreenLocator(container: Element, x: number, viewportBottom: number): InTextLocator {
  const elements = ContentDomUtils.getParagraphElements(container)
  const position = findLogicalPositionByPoint(x, viewportBottom / 3, elements, container)
  return convertPositionToRangeLocator(position, elements).startLocator
}

/**
 * Returns the rectangle of the element around the character after a position, or with `before`, of the one before it.
 * If `wrapWords` has put the words into spans, this is the rectangle of a word. For a locator without an offset,
 * returns the rectangle of its paragraph.
 */
function calcLocatorRectangle(locator: PublicationLocator, node: Node, before = false): DOMRect | null {
  const element = ContentDomUtils.getElementByLocator(locator, node.ownerDocument ?? document)
  if (!element || !(locator instanceof InTextLocator)) return element?.getBoundingClientRect() ?? null
  const start = locator.logicalCharOffset - (before ? 1 : 0)
  const [segment] = start < 0 ? [] : findTextSegments(element, [start, start + 1])
  return segment?.textNode.parentElement?.getBoundingClientRect() ?? null
}

/** Converts points of the window to positions in the text, and the other way round. */
export const PointLocatorUtils = {
  findLogicalPositionByPoint,
  convertPositionToRangeLocator,
  convertPositionToScalarLocator,
  getThirdScreenLocator,
  calcLocatorRectangle,
  getPreviousLocator,
  getNextLocator,
  getElementByLocator: ContentDomUtils.getElementByLocator,
  setCorrectPosition,
}
