import { getLogger } from '@/core/logging/Logger'
import type { ExtraContentFields } from '@/progress/record/ParagraphProgressFields'
import { InTextLocator } from '@/reader/text/LocatorModel'
import { createProgressRange, type ProgressRange } from '@/reader/tracking/ProgressRange'
import { mergeAdjacentRanges } from '@/progress/record/mergeAdjacentRanges'

/** In percent of the book. Positions that are further apart than this count as different. */
const FAR_DISTANCE = 5
/** An unread paragraph with fewer words does not separate two ranges. */
const MIN_PARAGRAPH_WORDS = 2
const MAX_PREVIOUS_POSITIONS = 2

const logger = getLogger('ProgressStore')

/**
 * Adds an empty range for each very short paragraph between two ranges, so that `mergeAdjacentRanges` can merge them.
 * The ranges must be in book order.
 */
export function fillShortParagraphGaps(
  ranges: readonly ProgressRange[],
  paragraphs: ExtraContentFields,
): ProgressRange[] {
  return ranges.flatMap((range, index) => {
    const next = ranges[index + 1]
    if (!next) return [range]
    const filled = [range]
    const end = next.range.startLocator._paragraphNumber
    for (let number = range.range.endLocator._paragraphNumber + 1; number < end; number += 1) {
      const words = paragraphs[`para_${number}`]?.words
      if (words === undefined) logger.warn(`words count empty for para para_${number}`)
      else if (words < MIN_PARAGRAPH_WORDS) {
        const start = new InTextLocator(number, 0)
        filled.push(createProgressRange(start, start, range.type))
      }
    }
    return filled
  })
}

/** Returns true if the two ranges end more than 5 % of the book apart, and false if one of their ends is unknown. */
export function areFarApart(
  paragraphs: ExtraContentFields,
  { range }: ProgressRange,
  other?: ProgressRange,
): boolean {
  const position = paragraphs[range.endLocator.prefixedParagraphId]?.position
  const otherPosition = other && paragraphs[other.range.endLocator.prefixedParagraphId]?.position
  if (position === undefined || otherPosition === undefined) return false
  return Math.abs(position - otherPosition) > FAR_DISTANCE
}

/**
 * Selects up to two earlier reading positions, which the progress slider marks. The first one is far from the newest
 * range, and the second one is far from the first one. The ranges must be sorted by date.
 */
export function selectPreviousPositions(
  paragraphs: ExtraContentFields,
  ranges: readonly ProgressRange[],
): ProgressRange[] {
  const newestRange = ranges.at(-1)
  const selected: ProgressRange[] = []
  for (const candidate of mergeAdjacentRanges(ranges).toReversed()) {
    if (selected.length === MAX_PREVIOUS_POSITIONS) break
    if (areFarApart(paragraphs, candidate, selected[0] ?? newestRange)) selected.push(candidate)
  }
  return selected
}
