import { binaryFindIndex } from '@/core/utilities/binaryFindIndex'
import type { ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'
import { sliceAndRecalculateLocators } from '@/reader/publication/sliceAndRecalculateLocators'
import {
  deserialize,
  type InTextLocator,
  InTextRangeLocator,
  type PublicationLocator,
} from '@/reader/text/LocatorModel'

/** `word` is the locator of a word, such as "12.7.9". */
const getWordStart = (word: string): PublicationLocator => {
  const locator = deserialize(word)
  return locator instanceof InTextRangeLocator ? locator.startLocator : locator
}

const getWordEnd = (word: string): PublicationLocator => {
  const locator = deserialize(word)
  return locator instanceof InTextRangeLocator ? locator.endLocator : locator
}

/** Returns the index of the first word that starts at or after the locator, or else of the last word. */
export const findStartLocatorIndexInAlignment = (words: string[], locator: InTextLocator): number =>
  Math.min(
    binaryFindIndex(words, (word) => !getWordStart(word).precedes(locator)),
    words.length - 1,
  )

/** Returns the index of the first word that ends at or after the locator, or else of the last word. */
export const findEndLocatorIndexInAlignment = (words: string[], locator: InTextLocator): number =>
  Math.min(
    binaryFindIndex(words, (word) => !getWordEnd(word).precedes(locator)),
    words.length - 1,
  )

export const findAlignmentIndexesByLocator = (
  [, words]: ParagraphAlignment,
  { startLocator, endLocator }: InTextRangeLocator,
): { startIndex: number; endIndex: number } => ({
  startIndex: findStartLocatorIndexInAlignment(words, startLocator),
  endIndex: findEndLocatorIndexInAlignment(words, endLocator),
})

/** Returns the words of a range. Their offsets are relative to the first of them, but their times are unchanged. */
export function sliceAlignment(alignment: ParagraphAlignment, range: InTextRangeLocator): ParagraphAlignment {
  const [times, words] = alignment
  const { startIndex, endIndex } = findAlignmentIndexesByLocator(alignment, range)
  return [times.slice(startIndex, endIndex + 1), sliceAndRecalculateLocators(words, startIndex, endIndex + 1)]
}

/** Returns the word that is spoken at a time. Between two words, returns the second one; at the end, the last word. */
export const findWordAtTime = ([times, words]: ParagraphAlignment, ms: number): string | undefined =>
  words[binaryFindIndex(times, ([, end]) => end > ms)] ?? words.at(-1)
