import type { OffsetPair } from '@/reader/text/stableOffsets'
import {
  createSegmentFinder,
  findTextSegments,
  type IncludedSpace,
  type TextSegment,
} from '@/reader/text/textSegments'

/**
 * `ContentTextUtils` offers the functions of `textSegments.ts` under these names, and with a number that says which
 * white space to include. Here, a list of text segments is called a "DOM locator block".
 */
export const convertIntoDomLocatorBlocks = (
  ranges: OffsetPair[],
  paragraph: Element,
  whitespaceFlags = 0,
): TextSegment[][] => ranges.map(createSegmentFinder(paragraph, parseWhitespaceFlags(whitespaceFlags)))

export const convertIntoDomLocatorBlock = (
  range: OffsetPair,
  paragraph: Element,
  whitespaceFlags = 0,
): TextSegment[] => findTextSegments(paragraph, range, parseWhitespaceFlags(whitespaceFlags))

/** To include the white space on both sides, add the numbers. */
export const INCLUDE_PRECEDING_WHITESPACE = 1
export const INCLUDE_TRAILING_WHITESPACE = 2

export function parseWhitespaceFlags(flags: number): IncludedSpace {
  return {
    before: (flags & INCLUDE_PRECEDING_WHITESPACE) !== 0,
    after: (flags & INCLUDE_TRAILING_WHITESPACE) !== 0,
  }
}
