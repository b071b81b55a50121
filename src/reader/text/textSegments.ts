import { getNonArtificialTextNodes } from '@/reader/text/paragraphText'
import {
  findEndPosition,
  findStartPosition,
  splitIntoWords,
  type OffsetPair,
  type Word,
} from '@/reader/text/stableOffsets'

/** A part of a text node. `start` and `end` are indexes in the text of the node. */
export interface TextSegment {
  textNode: Text
  start: number
  end: number
}

/**
 * The part of a word that is in one text node. Markup inside a word, such as "he<b>llo</b>", divides it into two parts.
 */
interface NodeWord extends Word {
  nodeIndex: number
}

/** Flags that add the white space before or after a range to its segments. They can be combined with `|`. */
export const INCLUDE_PRECEDING_WHITESPACE = 1
export const INCLUDE_TRAILING_WHITESPACE = 2

function splitNodesIntoWords(nodes: Text[]): NodeWord[] {
  let stableStart = 0
  return nodes.flatMap(({ data }, nodeIndex) => {
    const words = splitIntoWords(data, stableStart)
    stableStart = words.at(-1)?.stableEnd ?? stableStart
    return words.map((word) => ({ ...word, nodeIndex }))
  })
}

type SegmentFinder = (pair: OffsetPair) => TextSegment[]

/**
 * Returns a function that converts stable offsets to text segments. It works only until the text nodes of the paragraph
 * change.
 */
export function createSegmentFinder(paragraph: Element, whitespaceFlags = 0): SegmentFinder {
  const nodes = getNonArtificialTextNodes(paragraph)
  const words = splitNodesIntoWords(nodes)
  // An offset between two words has two positions: the end of the first word is before the white space between them,
  // and the start of the second word is after it.
  const findSegmentStart =
    whitespaceFlags & INCLUDE_PRECEDING_WHITESPACE ? findEndPosition : findStartPosition
  const includesTrailing = whitespaceFlags & INCLUDE_TRAILING_WHITESPACE

  return ([startOffset, endOffset]) => {
    const start = findSegmentStart(words, startOffset)
    if (!start) return []
    const firstIndex = start.word.nodeIndex
    // After the last word, there is no next word up to which the white space could be included.
    const end = (includesTrailing && findStartPosition(words, endOffset)) || findEndPosition(words, endOffset)
    // If the end offset is beyond the text, the segments reach to the end of the paragraph.
    const lastIndex = end?.word.nodeIndex ?? nodes.length - 1
    return nodes
      .slice(firstIndex, lastIndex + 1)
      .map((textNode, index) => ({
        textNode,
        start: index === 0 ? start.realOffset : 0,
        end: end && firstIndex + index === lastIndex ? end.realOffset : textNode.length,
      }))
      .filter((segment) => segment.start < segment.end)
  }
}

/**
 * Converts pairs of stable offsets to text segments. The segments of one pair are called a "DOM locator block". A pair
 * that covers no text has no segments.
 */
export const convertIntoDomLocatorBlocks = (
  pairs: OffsetPair[],
  paragraph: Element,
  whitespaceFlags = 0,
): TextSegment[][] => pairs.map(createSegmentFinder(paragraph, whitespaceFlags))

export const convertIntoDomLocatorBlock = (
  pair: OffsetPair,
  paragraph: Element,
  whitespaceFlags = 0,
): TextSegment[] => createSegmentFinder(paragraph, whitespaceFlags)(pair)
