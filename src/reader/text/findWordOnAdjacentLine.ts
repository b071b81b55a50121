import type { InTextRangeLocator } from '@/reader/text/LocatorModel'
import { findFirstLineRect } from '@/reader/text/findFirstLineRect'
import { iterateWords, type WordStep } from '@/reader/text/iterateWords'

const middleOf = ({ left, width }: DOMRect): number => left + width / 2

const isOnLineOf = ({ top, height }: DOMRect, other: DOMRect): boolean =>
  other.top < top + height / 2 && top + height / 2 < other.bottom

/** The word below another one, or above it. */
export function findWordOnAdjacentLine(
  word: InTextRangeLocator,
  step: WordStep,
  paragraphs: Element[],
): InTextRangeLocator | undefined {
  const from = findFirstLineRect(word, document)
  if (!from) return undefined
  let nearest: { word: InTextRangeLocator; box: DOMRect; distance: number } | undefined
  for (const next of iterateWords(step > 0 ? word.endLocator : word.startLocator, step, paragraphs)) {
    const box = findFirstLineRect(next, document)
    if (!box || isOnLineOf(box, from)) continue
    if (nearest && !isOnLineOf(box, nearest.box)) break
    const distance = Math.abs(middleOf(box) - middleOf(from))
    if (!nearest || distance < nearest.distance) nearest = { word: next, box, distance }
  }
  return nearest?.word
}
