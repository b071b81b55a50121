import type { InTextRangeLocator } from '@/reader/text/LocatorModel'
import { findFirstLineRect } from '@/reader/text/findFirstLineRect'
import { iterateWords, type WordStep } from '@/reader/text/iterateWords'

const getCenterX = ({ left, width }: DOMRect): number => left + width / 2

const isOnSameLine = ({ top, height }: DOMRect, other: DOMRect): boolean =>
  other.top < top + height / 2 && top + height / 2 < other.bottom

/** Returns the word on the next (1) or previous (-1) line that is nearest to a word. */
export function findWordOnAdjacentLine(
  word: InTextRangeLocator,
  step: WordStep,
  paragraphs: Element[],
): InTextRangeLocator | undefined {
  const startRect = findFirstLineRect(word, document)
  if (!startRect) return undefined
  let nearest: { word: InTextRangeLocator; rect: DOMRect; distance: number } | undefined
  for (const next of iterateWords(step > 0 ? word.endLocator : word.startLocator, step, paragraphs)) {
    const rect = findFirstLineRect(next, document)
    if (!rect || isOnSameLine(rect, startRect)) continue
    if (nearest && !isOnSameLine(rect, nearest.rect)) break
    const distance = Math.abs(getCenterX(rect) - getCenterX(startRect))
    if (!nearest || distance < nearest.distance) nearest = { word: next, rect, distance }
  }
  return nearest?.word
}
