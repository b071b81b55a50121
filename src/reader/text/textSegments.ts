import { getCountedTextNodes } from '@/reader/text/paragraphText'
import {
  findEndPosition,
  findStartPosition,
  splitIntoWords,
  type OffsetPair,
  type Word,
} from '@/reader/text/stableOffsets'

/** A stretch of one text node, in real offsets. */
export interface TextSegment {
  textNode: Text
  start: number
  end: number
}

interface NodeWord extends Word {
  nodeIndex: number
}

export const INCLUDE_PRECEDING_WHITESPACE = 1
export const INCLUDE_TRAILING_WHITESPACE = 2

function findWordsOfNodes(nodes: Text[]): NodeWord[] {
  let stableStart = 0
  return nodes.flatMap(({ data }, nodeIndex) => {
    const words = splitIntoWords(data, stableStart)
    stableStart = words.at(-1)?.stableEnd ?? stableStart
    return words.map((word) => ({ ...word, nodeIndex }))
  })
}

type SegmentFinder = (pair: OffsetPair) => TextSegment[]

/** Finds stretches of the paragraph's text nodes by stable offsets, as long as its text nodes stay as they are. */
export function createSegmentFinder(paragraph: Element, whitespaceFlags = 0): SegmentFinder {
  const nodes = getCountedTextNodes(paragraph)
  const words = findWordsOfNodes(nodes)
  const findStart = whitespaceFlags & INCLUDE_PRECEDING_WHITESPACE ? findEndPosition : findStartPosition
  const takesTrailing = whitespaceFlags & INCLUDE_TRAILING_WHITESPACE

  return (pair) => {
    const start = findStart(words, pair[0])
    if (!start) return []
    const [{ nodeIndex: firstIndex }, firstOffset] = start
    const end = (takesTrailing && findStartPosition(words, pair[1])) || findEndPosition(words, pair[1])
    const lastIndex = end?.[0].nodeIndex ?? nodes.length - 1
    return nodes
      .slice(firstIndex, lastIndex + 1)
      .map((textNode, index) => ({
        textNode,
        start: index === 0 ? firstOffset : 0,
        end: end && firstIndex + index === lastIndex ? end[1] : textNode.length,
      }))
      .filter((segment) => segment.start < segment.end)
  }
}

/** For each pair of stable offsets its stretches of the paragraph's text nodes; a pair without text has none. */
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
