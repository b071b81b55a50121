import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import {
  INCLUDE_PRECEDING_WHITESPACE,
  INCLUDE_TRAILING_WHITESPACE,
  parseWhitespaceFlags,
} from '@/reader/text/domLocatorBlocks'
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
  createSegmentFinder,
  findTextSegments,
  type IncludedSpace,
  type TextSegment,
} from '@/reader/text/textSegments'

/** Values of data attributes. The names do not include the prefix "data-". */
type DataAttributes = Record<string, string | number>

/** The part of a range that is in one paragraph. */
interface ParagraphPart {
  paragraph: Element
  offsets: OffsetPair
  /** Whether the range contains the whole paragraph. */
  isWhole: boolean
  includedSpace: IncludedSpace
}

const SPACER_CLASS = 'audio-highlight-spacer'

const splitClassNames = (classNames: string): string[] => classNames.split(/\s+/).filter(Boolean)

const toSelector = (classNames: string): string =>
  splitClassNames(classNames)
    .map((name) => `.${CSS.escape(name)}`)
    .join('')

function wrapSegment(
  { textNode, start, end }: TextSegment,
  classNames?: string,
  attributes?: DataAttributes,
): HTMLElement {
  if (end < textNode.length) textNode.splitText(end)
  const wrappedNode = start > 0 ? textNode.splitText(start) : textNode
  const span = document.createElement('span')
  if (classNames) span.className = classNames
  for (const [key, value] of Object.entries(attributes ?? {})) span.setAttribute(`data-${key}`, String(value))
  wrappedNode.replaceWith(span)
  span.append(wrappedNode)
  return span
}

const wrapSegments = (
  segments: TextSegment[],
  classNames?: string,
  attributes?: DataAttributes,
): HTMLElement[] => segments.map((segment) => wrapSegment(segment, classNames, attributes))

/**
 * Replaces each span with its content. Merges the text nodes of each parent only once, because a paragraph can contain
 * a thousand of the spans.
 */
function undecorateElements(spans: Iterable<Element>): void {
  const parents = new Set<ParentNode | null>()
  for (const span of [...spans]) {
    parents.add(span.parentNode)
    span.replaceWith(...span.childNodes)
  }
  parents.forEach((parent) => parent?.normalize())
}

function undecorateByClass(classNames: string, root: ParentNode): void {
  undecorateElements(root.querySelectorAll(toSelector(classNames)))
}

/**
 * Puts spans around several ranges of an element, and returns the spans. Starts with the last range, because splitting a
 * text node changes the offsets of the text that follows.
 */
function decorateStableOffsets(
  pairs: OffsetPair[],
  element: Element,
  classNames?: string,
  attributes?: DataAttributes,
): HTMLElement[] {
  return pairs
    .map(createSegmentFinder(element))
    .toReversed()
    .flatMap((segments) => wrapSegments(segments, classNames, attributes))
}

/** Puts each word into a span with its index, unless the paragraph already has such spans. */
function wrapWords(paragraph: Element): void {
  if (paragraph.hasAttribute('data-ww') && paragraph.querySelector('[data-wi]')) return
  const words = collectWordsStableOffsets(extractContent(paragraph))
  const segmentsByWord = words.map(createSegmentFinder(paragraph))
  // Starts with the last word, because splitting a text node changes the offsets of the text that follows.
  for (let index = segmentsByWord.length - 1; index >= 0; index--)
    wrapSegments(segmentsByWord[index] ?? [], '', { wi: index })
  paragraph.setAttribute('data-ww', '')
  // The book contains an empty element of this class for each double space.
  paragraph.querySelectorAll('.dSpc').forEach((marker) => marker.replaceWith('\u00A0\u00A0'))
}

/**
 * Splits a range into one part for each paragraph. Also wraps the words of these paragraphs, so that a decoration has
 * one span for each word and can be changed word by word.
 */
function splitIntoParagraphs(
  { startLocator, endLocator }: InTextRangeLocator,
  root: ParentNode,
  whitespaceFlags: number,
  scopeSelector?: string,
): ParagraphPart[] {
  const first = getParagraphAt(startLocator, root)
  const last = getParagraphAt(endLocator, root)
  const spaceAroundRange = parseWhitespaceFlags(whitespaceFlags)
  return ContentDomUtils.getParagraphElementsInRange(first, last, scopeSelector).map((paragraph) => {
    wrapWords(paragraph)
    const length = countStableLength(extractContent(paragraph))
    const start = paragraph === first ? startLocator.logicalCharOffset : 0
    const end = paragraph === last ? endLocator.logicalCharOffset : length
    const includedSpace = {
      before: spaceAroundRange.before && paragraph === first,
      after: spaceAroundRange.after && paragraph === last,
    }
    return { paragraph, offsets: [start, end], isWhole: start === 0 && end >= length, includedSpace }
  })
}

/** Puts spans around a range, which can contain several paragraphs. */
function decorateInTextRangeLocator(
  range: InTextRangeLocator,
  root: ParentNode,
  classNames: string,
  whitespaceFlags = 0,
  scopeSelector?: string,
): void {
  for (const part of splitIntoParagraphs(range, root, whitespaceFlags, scopeSelector)) {
    wrapSegments(findTextSegments(part.paragraph, part.offsets, part.includedSpace), classNames)
  }
}

function undecorateInTextRangeLocator(
  range: InTextRangeLocator,
  root: ParentNode,
  classNames: string,
  whitespaceFlags = 0,
): void {
  const selector = toSelector(classNames)
  for (const part of splitIntoParagraphs(range, root, whitespaceFlags)) {
    if (part.isWhole) {
      undecorateByClass(classNames, part.paragraph)
      continue
    }
    // Removing a span merges text nodes, so all spans must be collected first.
    const spans = findTextSegments(part.paragraph, part.offsets, part.includedSpace).map(({ textNode }) =>
      textNode.parentElement?.closest(selector),
    )
    undecorateElements(new Set(spans.filter((span) => span != null)))
  }
}

const isNonEmptyTextRange = (range: RangeLocator): range is InTextRangeLocator =>
  range instanceof InTextRangeLocator && !range.isCollapsed()

/**
 * Moves the spans with `classNames` from one range to another. Text that is in both ranges keeps its spans. The ranges
 * must start and end at word boundaries.
 */
function updateDecoration(
  oldRange: InTextRangeLocator | null,
  newRange: InTextRangeLocator,
  root: ParentNode,
  classNames: string,
  scopeSelector?: string,
): void {
  const decoratedRange = oldRange?.isCollapsed() ? null : oldRange
  const difference: ReturnType<typeof getRangeDifference> = decoratedRange
    ? getRangeDifference(decoratedRange, newRange)
    : [[], [newRange]]
  if (!difference) return
  const [removedParts, addedParts] = difference
  /** Returns the flag for the white space between a part and the text that stays decorated. */
  const getWhitespaceFlags = (part: InTextRangeLocator, other: InTextRangeLocator | null): number => {
    // A range is only returned as a whole if the two do not overlap. Then no text stays decorated.
    const isWholeRange = part === decoratedRange || part === newRange
    if (!other || isWholeRange) return 0
    return part.endLocator.follows(other.startLocator)
      ? INCLUDE_PRECEDING_WHITESPACE
      : INCLUDE_TRAILING_WHITESPACE
  }
  for (const part of removedParts.filter(isNonEmptyTextRange)) {
    undecorateInTextRangeLocator(part, root, classNames, getWhitespaceFlags(part, newRange))
  }
  for (const part of addedParts.filter(isNonEmptyTextRange)) {
    decorateInTextRangeLocator(
      part,
      root,
      classNames,
      getWhitespaceFlags(part, decoratedRange),
      scopeSelector,
    )
  }
}

/**
 * Puts spans around a range within one paragraph of the page. Despite the function's name, the range need not be the
 * reading position.
 */
function decorateReadingPosition(
  { startLocator, endLocator }: InTextRangeLocator,
  classNames: string,
  attributes?: DataAttributes,
): void {
  const paragraph = ContentDomUtils.getParagraphById(startLocator.paragraphId)
  if (!paragraph) return
  const offsets: OffsetPair = [startLocator.logicalCharOffset, endLocator.logicalCharOffset]
  wrapSegments(findTextSegments(paragraph, offsets), classNames, attributes)
}

/** Puts a span around the character at a position. Returns it in a list, which is empty at the end of the text. */
function decorateInTextLocator(
  locator: InTextLocator,
  root: ParentNode,
  classNames: string,
  attributes?: DataAttributes,
): HTMLElement[] {
  const { logicalCharOffset: offset } = locator
  const segments = findTextSegments(getParagraphAt(locator, root), [offset, offset + 1])
  return wrapSegments(segments, classNames, attributes)
}

/**
 * Puts a temporary span around the character at a position, so that `align` can measure it. Passes `target` on to
 * `align`.
 */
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

/** Like `decorateInTextRangeLocator`, but for one paragraph, and without a span for each of its words. */
function decorateInTextRangeLocatorInPara(
  { startLocator, endLocator }: InTextRangeLocator,
  paragraph: Element,
  classNames: string,
): void {
  const offsets: OffsetPair = [startLocator.logicalCharOffset, endLocator.logicalCharOffset]
  wrapSegments(findTextSegments(paragraph, offsets), classNames)
}

/** Replaces the classes of the spans that have `oldClass`. */
function redecorateByClass(oldClass: string, newClass: string, root: ParentNode): void {
  root.querySelectorAll(toSelector(oldClass)).forEach(({ classList }) => {
    classList.remove(...splitClassNames(oldClass))
    classList.add(...splitClassNames(newClass))
  })
}

/** Puts one span around sibling nodes. */
function wrapSiblingElements(nodes: ChildNode[], classNames: string): void {
  const span = document.createElement('span')
  span.className = classNames
  nodes[0]?.before(span)
  span.append(...nodes)
}

/**
 * Decorates parts of the book's text: puts spans around them, and removes the spans again. Used for selected text,
 * search results, notes and the word at the scrubber. The text and its stable offsets do not change.
 *
 * - `decorateInTextRangeLocator` decorates a range of one or more paragraphs. `updateDecoration` moves such a
 *   decoration.
 * - `decorateInTextRangeLocatorInPara` and `decorateReadingPosition` decorate a range within one paragraph.
 * - `decorateStableOffsets` decorates several ranges of one element.
 * - `decorateInTextLocator` and `decorateAndAlign` decorate a single character.
 *
 * At present, the application never calls `decorateReadingPosition`, `decorateInTextLocator`, `decorateAndAlign` or
 * `redecorateByClass`.
 */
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
