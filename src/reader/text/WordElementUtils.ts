import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { isAuthorInTitle } from '@/reader/text/isAuthorInTitle'
import { InTextLocator, InTextRangeLocator, type PublicationLocator } from '@/reader/text/LocatorModel'
import { extractContent } from '@/reader/text/paragraphText'
import { PointLocatorUtils } from '@/reader/text/PointLocatorUtils'

const WORD_CLASS_PREFIX = 'word-element-'

const findByClass = (paragraph: Element, className: string): Element[] => [
  ...paragraph.getElementsByClassName(className),
]

/** Puts one element around several elements and everything between them. */
function wrapElements(parts: Element[], className: string): void {
  // The nearest element that contains all parts.
  let common = parts[0]?.parentElement
  while (common && !parts.every((part) => common?.contains(part))) common = common.parentElement
  const children = [...(common?.childNodes ?? [])]
  const findChildWith = (part: Element | undefined): number =>
    children.findIndex((child) => child.contains(part ?? null))
  const wrapped = children.slice(findChildWith(parts[0]), findChildWith(parts.at(-1)) + 1)
  ContentDecorator.wrapSiblingElements(wrapped, className)
}

/** `element` is the paragraph itself, or an element in which to search for it. */
function findParagraph(range: InTextRangeLocator, element?: Element): Element | null {
  return element?.id === range.endLocator.prefixedParagraphId
    ? element
    : ContentDomUtils.getParagraphById(range.endLocator.paragraphId, element)
}

/**
 * Returns the element around a word or range. Creates it on the first call. If markup divides the word, as in
 * "he<b>llo</b>", the element contains all parts.
 */
function getWordDomWrapper(
  range: PublicationLocator | null | undefined,
  classPrefix = WORD_CLASS_PREFIX,
  element?: Element,
): Element | null | undefined {
  if (!(range instanceof InTextRangeLocator)) return null
  const paragraph = findParagraph(range, element)
  if (!paragraph) return null
  const className = classPrefix + range.serialize().replaceAll('.', '-')
  const [existing] = findByClass(paragraph, className)
  if (existing) return existing
  ContentDecorator.decorateInTextRangeLocatorInPara(range, paragraph, className)
  const parts = findByClass(paragraph, className)
  if (parts.length > 1) wrapElements(parts, className)
  return findByClass(paragraph, className)[0]
}

/** Returns the locator of an element from `getWordDomWrapper`, such as "12.7.9". */
function getSerializedLocatorFromWordElement(element: Element): string {
  const className = [...element.classList].find((name) => name.startsWith(WORD_CLASS_PREFIX))
  if (!className) throw new Error(`The element has no class that begins with "${WORD_CLASS_PREFIX}"`)
  return className.slice(WORD_CLASS_PREFIX.length).replaceAll('-', '.')
}

/** Returns the paragraph at a point of the window, if `wrapWords` has put its words into spans. */
const findParaItemByPoint = (x: number, y: number): Element | undefined =>
  document.elementsFromPoint(x, y).find((element) => element.hasAttribute('data-ww'))

/** Returns the range of the word at a point of the window, or null if the paragraph has no text. */
function _findWordLocator(paragraph: Element, x: number, y: number): InTextRangeLocator | null {
  const container = paragraph.parentElement ?? paragraph
  const position = PointLocatorUtils.findLogicalPositionByPoint(x, y, [paragraph], container)
  if (!position.element || !extractContent(position.element).trim()) return null
  return PointLocatorUtils.convertPositionToRangeLocator(position, [paragraph])
}

/** Returns an element around the word at a point of the window. */
function findWordDomWrapperByPosition(x: number, y: number): Element | null {
  const paragraph = findParaItemByPoint(x, y)
  const locator = paragraph && _findWordLocator(paragraph, x, y)
  return getWordDomWrapper(locator) ?? null
}

// Nothing uses the following three functions at present.

/** Returns the block id of a paragraph, or the paragraph id if the paragraph has none. */
const findBlockIdByParaId = (prefixedId: string): string | null =>
  ContentDomUtils.getBlockIdFromPara(document.getElementById(prefixedId)) || prefixedId || null

/** Returns the first rectangle that contains the point, or false. */
const _isClickInRects = (rectangles: Iterable<DOMRect>, x: number, y: number): DOMRect | false =>
  [...rectangles].find(({ left, right, top, bottom }) => x > left && x < right && y > top && y < bottom) ??
  false

const _createInTextRangeLocatorByOffset = (
  prefixedId: string,
  start: number,
  end: number,
): InTextRangeLocator =>
  new InTextRangeLocator(new InTextLocator(prefixedId, start), new InTextLocator(prefixedId, end))

/** Creates and finds elements that contain exactly one word or range. */
export const WordElementUtils = {
  getWordDomWrapper,
  getSerializedLocatorFromWordElement,
  findParaItemByPoint,
  _findWordLocator,
  findWordDomWrapperByPosition,
  findBlockIdByParaId,
  isAuthorInTitle,
  _isClickInRects,
  _createInTextRangeLocatorByOffset,
}
