import { getLogger } from '@/core/logging/Logger'
import type { ExtraContentFields } from '@/progress/record/ParagraphProgressFields'
import { InTextLocator } from '@/reader/text/LocatorModel'
import { createProgressRange, type ProgressRange } from '@/reader/tracking/ProgressRange'
import { mergeAdjacentRanges } from '@/progress/record/mergeAdjacentRanges'

const FAR = 5
const SHORTEST_TEXT = 2
const PREVIOUS_POSITIONS = 2

const logger = getLogger('ProgressStore')

/** Lets ranges meet across paragraphs that are too short to be read. In the order of the book. */
export function fillShortParagraphGaps(
  ranges: readonly ProgressRange[],
  fields: ExtraContentFields,
): ProgressRange[] {
  return ranges.flatMap((range, index) => {
    const next = ranges[index + 1]
    if (!next) return [range]
    const filled = [range]
    const end = next.range.startLocator._paragraphNumber
    for (let number = range.range.endLocator._paragraphNumber + 1; number < end; number += 1) {
      const words = fields[`para_${number}`]?.words
      if (words === undefined) logger.warn(`words count empty for para para_${number}`)
      else if (words < SHORTEST_TEXT) {
        const place = new InTextLocator(number, 0)
        filled.push(createProgressRange(place, place, range.type))
      }
    }
    return filled
  })
}

/** Whether two ranges end more than a twentieth of the book apart. */
export function isFarFromPosition(
  fields: ExtraContentFields,
  { range }: ProgressRange,
  other?: ProgressRange,
): boolean {
  const position = fields[range.endLocator.prefixedParagraphId]?.position
  const otherPosition = other && fields[other.range.endLocator.prefixedParagraphId]?.position
  if (position === undefined || otherPosition === undefined) return false
  return Math.abs(position - otherPosition) > FAR
}

/** Where the user has read before, away from the newest range. The ranges come in the order of their dates. */
export function selectPreviousPositions(
  fields: ExtraContentFields,
  ranges: readonly ProgressRange[],
): ProgressRange[] {
  const chosen: ProgressRange[] = []
  for (const candidate of mergeAdjacentRanges(ranges).toReversed()) {
    if (chosen.length === PREVIOUS_POSITIONS) break
    if (isFarFromPosition(fields, candidate, chosen[0] ?? ranges.at(-1))) chosen.push(candidate)
  }
  return chosen
}
