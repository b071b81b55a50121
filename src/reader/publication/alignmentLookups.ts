import { binaryFindIndex } from '@/core/utilities/binaryFindIndex'
import type { ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'
import { sliceAndRecalculateLocators } from '@/reader/publication/sliceAndRecalculateLocators'
import {
  deserialize,
  type InTextLocator,
  InTextRangeLocator,
  type PublicationLocator,
} from '@/reader/text/LocatorModel'

const startOf = (word: string): PublicationLocator => {
  const locator = deserialize(word)
  return locator instanceof InTextRangeLocator ? locator.startLocator : locator
}

const endOf = (word: string): PublicationLocator => {
  const locator = deserialize(word)
  return locator instanceof InTextRangeLocator ? locator.endLocator : locator
}

/** Index of the first word that starts at or after a position, else of the last one. */
export const findStartLocatorIndexInAlignment = (words: string[], locator: InTextLocator): number =>
  Math.min(
    binaryFindIndex(words, (word) => !startOf(word).precedes(locator)),
    words.length - 1,
  )

/** Index of the first word that ends at or after a position, else of the last one. */
export const findEndLocatorIndexInAlignment = (words: string[], locator: InTextLocator): number =>
  Math.min(
    binaryFindIndex(words, (word) => !endOf(word).precedes(locator)),
    words.length - 1,
  )

export const findAlignmentIndexesByLocator = (
  [, words]: ParagraphAlignment,
  { startLocator, endLocator }: InTextRangeLocator,
): { startIndex: number; endIndex: number } => ({
  startIndex: findStartLocatorIndexInAlignment(words, startLocator),
  endIndex: findEndLocatorIndexInAlignment(words, endLocator),
})

/** The words of a range; their places count from the first of them, their times do not. */
export function sliceAlignment(alignment: ParagraphAlignment, range: InTextRangeLocator): ParagraphAlignment {
  const [times, words] = alignment
  const { startIndex, endIndex } = findAlignmentIndexesByLocator(alignment, range)
  return [times.slice(startIndex, endIndex + 1), sliceAndRecalculateLocators(words, startIndex, endIndex + 1)]
}

/** The word that is spoken at a time; in a gap it is the next one, behind the end the last. */
export const findWordAtTime = ([times, words]: ParagraphAlignment, ms: number): string | undefined =>
  words[binaryFindIndex(times, ([, end]) => end > ms)] ?? words.at(-1)
