import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { getParagraphAt } from '@/reader/text/getParagraphAt'
import {
  getRangeDifference,
  type InTextLocator,
  InTextRangeLocator,
  type RangeLocator,
} from '@/reader/text/LocatorModel'
import { extractContent } from '@/reader/text/paragraphText'
import { collectWordsStableOffsets, countStableLength, type OffsetPair } from '@/reader/text/stableOffsets'
import {
  convertIntoDomLocatorBlock,
  convertIntoDomLocatorBlocks,
  INCLUDE_PRECEDING_WHITESPACE,
  INCLUDE_TRAILING_WHITESPACE,
  type TextSegment,
} from '@/reader/text/textSegments'

type Attributes = Record<string, string | number>

interface ParagraphPart {
  paragraph: Element
  offsets: OffsetPair
  isWhole: boolean
  whitespaceFlags: number
}

const SPACER_CLASS = 'audio-highlight-spacer'

const selectorOf = (classNames: string): string =>
  classNames
    .split(/\s+/)
    .filter(Boolean)
    .map((name) => `.${CSS.escape(name)}`)
    .join('')

function wrapSegment(
  { textNode, start, end }: TextSegment,
  classNames?: string,
  attributes?: Attributes,
): HTMLElement {
  if (end < textNode.length) textNode.splitText(end)
  const marked = start > 0 ? textNode.splitText(start) : textNode
  const span = document.createElement('span')
  if (classNames) span.className = classNames
  for (const [key, value] of Object.entries(attributes ?? {})) span.setAttribute(`data-${key}`, String(value))
  marked.replaceWith(span)
  span.append(marked)
  return span
}

const wrapSegments = (segments: TextSegment[], classNames?: string, attributes?: Attributes): HTMLElement[] =>
  segments.map((segment) => wrapSegment(segment, classNames, attributes))

/** Each parent is put in order once: a paragraph may lose a thousand spans. */
function undecorateElements(spans: Iterable<Element>): void {
  const parents = new Set<ParentNode | null>()
  for (const span of [...spans]) {
    parents.add(span.parentNode)
    span.replaceWith(...span.childNodes)
  }
  parents.forEach((parent) => parent?.normalize())
}

function undecorateByClass(classNames: string, root: ParentNode): void {
  undecorateElements(root.querySelectorAll(selectorOf(classNames)))
}

/** Wraps from the last pair to the first: splitting a text node then never moves what is still to come. */
function decorateStableOffsets(
  pairs: OffsetPair[],
  element: Element,
  classNames?: string,
  attributes?: Attributes,
): void {
  convertIntoDomLocatorBlocks(pairs, element)
    .toReversed()
    .forEach((segments) => wrapSegments(segments, classNames, attributes))
}

function wrapWords(paragraph: Element): void {
  if (paragraph.hasAttribute('data-ww') && paragraph.querySelector('[data-wi]')) return
  const words = collectWordsStableOffsets(extractContent(paragraph))
  const blocks = convertIntoDomLocatorBlocks(words, paragraph)
  for (let index = blocks.length - 1; index >= 0; index--)
    wrapSegments(blocks[index] ?? [], '', { wi: index })
  paragraph.setAttribute('data-ww', '')
  paragraph.querySelectorAll('.dSpc').forEach((marker) => marker.replaceWith('\u00A0\u00A0'))
}

function getParagraphParts(
  { startLocator, endLocator }: InTextRangeLocator,
  root: ParentNode,
  whitespaceFlags: number,
  scopeSelector?: string,
): ParagraphPart[] {
  const first = getParagraphAt(startLocator, root)
  const last = getParagraphAt(endLocator, root)
  return ContentDomUtils.getParagraphElementsInRange(first, last, scopeSelector).map((paragraph) => {
    wrapWords(paragraph)
    const length = countStableLength(extractContent(paragraph))
    const start = paragraph === first ? startLocator.logicalCharOffset : 0
    const end = paragraph === last ? endLocator.logicalCharOffset : length
    // White space belongs to a range only where it meets another one, not at the borders between paragraphs.
    const flags =
      (paragraph === first ? whitespaceFlags & INCLUDE_PRECEDING_WHITESPACE : 0) |
      (paragraph === last ? whitespaceFlags & INCLUDE_TRAILING_WHITESPACE : 0)
    return { paragraph, offsets: [start, end], isWhole: start === 0 && end >= length, whitespaceFlags: flags }
  })
}

function decorateInTextRangeLocator(
  range: InTextRangeLocator,
  root: ParentNode,
  classNames: string,
  whitespaceFlags = 0,
  scopeSelector?: string,
): void {
  for (const part of getParagraphParts(range, root, whitespaceFlags, scopeSelector)) {
    wrapSegments(convertIntoDomLocatorBlock(part.offsets, part.paragraph, part.whitespaceFlags), classNames)
  }
}

function undecorateInTextRangeLocator(
  range: InTextRangeLocator,
  root: ParentNode,
  classNames: string,
  whitespaceFlags = 0,
): void {
  const selector = selectorOf(classNames)
  for (const part of getParagraphParts(range, root, whitespaceFlags)) {
    if (part.isWhole) {
      undecorateByClass(classNames, part.paragraph)
      continue
    }
    // Unwrapping merges text nodes, so all spans are collected first.
    const spans = convertIntoDomLocatorBlock(part.offsets, part.paragraph, part.whitespaceFlags).map(
      ({ textNode }) => textNode.parentElement?.closest(selector),
    )
    undecorateElements(new Set(spans.filter((span) => span != null)))
  }
}

const isFilled = (range: RangeLocator): range is InTextRangeLocator =>
  range instanceof InTextRangeLocator && !range.isCollapsed()

/** Moves a decoration and touches only the text that changes. Exact for ranges that end at word borders. */
function updateDecoration(
  oldRange: InTextRangeLocator | null,
  newRange: InTextRangeLocator,
  root: ParentNode,
  classNames: string,
  scopeSelector?: string,
): void {
  const marked = oldRange?.isCollapsed() ? null : oldRange
  const difference = marked ? getRangeDifference(marked, newRange) : [[], [newRange]]
  if (!difference) return
  const [leaving = [], coming = []] = difference
  /** The blank at the joint with the part that stays goes with the piece. */
  const flagsOf = (piece: InTextRangeLocator, other: InTextRangeLocator | null): number => {
    if (!other || piece === marked || piece === newRange) return 0
    return piece.endLocator.follows(other.startLocator)
      ? INCLUDE_PRECEDING_WHITESPACE
      : INCLUDE_TRAILING_WHITESPACE
  }
  for (const piece of leaving.filter(isFilled)) {
    undecorateInTextRangeLocator(piece, root, classNames, flagsOf(piece, newRange))
  }
  for (const piece of coming.filter(isFilled)) {
    decorateInTextRangeLocator(piece, root, classNames, flagsOf(piece, marked), scopeSelector)
  }
}

function decorateReadingPosition(
  { startLocator, endLocator }: InTextRangeLocator,
  classNames: string,
  attributes?: Attributes,
): void {
  const paragraph = ContentDomUtils.getParagraphById(startLocator.paragraphId)
  if (!paragraph) return
  const offsets: OffsetPair = [startLocator.logicalCharOffset, endLocator.logicalCharOffset]
  wrapSegments(convertIntoDomLocatorBlock(offsets, paragraph), classNames, attributes)
}

/** Marks the one character at a position. */
function decorateInTextLocator(
  locator: InTextLocator,
  root: ParentNode,
  classNames: string,
  attributes?: Attributes,
): HTMLElement[] {
  const { logicalCharOffset: offset } = locator
  const segments = convertIntoDomLocatorBlock([offset, offset + 1], getParagraphAt(locator, root))
  return wrapSegments(segments, classNames, attributes)
}

/** Hands a short-lived mark at a position to `align`, which places the target by it. */
function decorateAndAlign<T>(
  locator: InTextLocator,
  root: ParentNode,
  target: T,
  align: (marker: HTMLElement, target: T) => void,
): void {
  const markers = decorateInTextLocator(locator, root, SPACER_CLASS)
  try {
    if (markers[0]) align(markers[0], target)
  } finally {
    undecorateElements(markers)
  }
}

function decorateInTextRangeLocatorInPara(
  { startLocator, endLocator }: InTextRangeLocator,
  paragraph: Element,
  classNames: string,
): void {
  const offsets: OffsetPair = [startLocator.logicalCharOffset, endLocator.logicalCharOffset]
  wrapSegments(convertIntoDomLocatorBlock(offsets, paragraph), classNames)
}

function redecorateByClass(oldClass: string, newClass: string, root: ParentNode): void {
  const names = (classNames: string) => classNames.split(/\s+/).filter(Boolean)
  root.querySelectorAll(selectorOf(oldClass)).forEach(({ classList }) => {
    classList.remove(...names(oldClass))
    classList.add(...names(newClass))
  })
}

/** Puts copies of sibling nodes into one new span, which takes their place. */
function wrapSiblingElements([first, ...others]: ChildNode[], classNames: string): void {
  if (!first) return
  const span = document.createElement('span')
  span.className = classNames
  span.append(...[first, ...others].map((node) => node.cloneNode(true)))
  others.forEach((node) => node.remove())
  first.replaceWith(span)
}

/** Marks stretches of book text with spans and takes them away again; text and offsets stay the same. */
export const ContentDecorator = {
  wrapWords,
  decorateStableOffsets,
  decorateInTextRangeLocator,
  undecorateInTextRangeLocator,
  decorateInTextRangeLocatorInPara,
  updateDecoration,
  decorateReadingPosition,
  decorateInTextLocator,
  decorateAndAlign,
  undecorateByClass,
  undecorateElements,
  redecorateByClass,
  wrapSiblingElements,
}
