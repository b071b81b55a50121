import { getNonArtificialTextNodes } from '@/reader/text/paragraphText'
import {
  findPositionAfterSpace,
  findPositionBeforeSpace,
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

/** Whether segments include the white space before the first and after the last word of their range. */
export interface IncludedSpace {
  before: boolean
  after: boolean
}

/**
 * The part of a word that is in one text node. Markup inside a word, such as "he<b>llo</b>", divides it into two parts.
 */
interface NodeWord extends Word {
  nodeIndex: number
}

function splitNodesIntoWords(nodes: Text[]): NodeWord[] {
  let stableStart = 0
  return nodes.flatMap(({ data }, nodeIndex) => {
    const words = splitIntoWords(data, stableStart)
    stableStart = words.at(-1)?.stableEnd ?? stableStart
    return words.map((word) => ({ ...word, nodeIndex }))
  })
}

/**
 * Returns a function that converts a range, given as stable offsets, to text segments: one for each text node that the
 * range touches. It works only until the text nodes of the paragraph change.
 */
export function createSegmentFinder(
  paragraph: Element,
  includedSpace: IncludedSpace = { before: false, after: false },
): (range: OffsetPair) => TextSegment[] {
  const nodes = getNonArtificialTextNodes(paragraph)
  const words = splitNodesIntoWords(nodes)

  const findStart = (offset: number) =>
    includedSpace.before ? findPositionBeforeSpace(words, offset) : findPositionAfterSpace(words, offset)

  function findEnd(offset: number) {
    const positionAfterSpace = includedSpace.after ? findPositionAfterSpace(words, offset) : undefined
    // There is no position after the space at the end of the paragraph, because no word follows.
    return positionAfterSpace ?? findPositionBeforeSpace(words, offset)
  }

  return ([startOffset, endOffset]) => {
    const start = findStart(startOffset)
    if (!start) return []
    // If the end offset is beyond the text, the segments reach to the end of the paragraph.
    const end = findEnd(endOffset)
    const touchedNodes = nodes.slice(start.word.nodeIndex, end && end.word.nodeIndex + 1)
    return touchedNodes
      .map((textNode, index) => ({
        textNode,
        start: index === 0 ? start.realOffset : 0,
        end: end && index === touchedNodes.length - 1 ? end.realOffset : textNode.length,
      }))
      .filter((segment) => segment.start < segment.end)
  }
}

/** Converts one range to text segments. For several ranges of a paragraph, `createSegmentFinder` is faster. */
export const findTextSegments = (
  paragraph: Element,
  range: OffsetPair,
  includedSpace?: IncludedSpace,
): TextSegment[] => createSegmentFinder(paragraph, includedSpace)(range)
