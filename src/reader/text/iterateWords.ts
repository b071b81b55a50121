import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { extractContent } from '@/reader/text/paragraphText'
import { collectWordsStableOffsets } from '@/reader/text/stableOffsets'

/** 1 for the next word or line, -1 for the previous one. */
export type WordStep = 1 | -1

const getWords = (paragraph: Element): InTextRangeLocator[] =>
  collectWordsStableOffsets(extractContent(paragraph)).map(
    ([start, end]) =>
      new InTextRangeLocator(new InTextLocator(paragraph.id, start), new InTextLocator(paragraph.id, end)),
  )

/** Yields the words after or before a position, the nearest first. Begins with the word that contains the position. */
export function* iterateWords(
  start: InTextLocator,
  step: WordStep,
  paragraphs: Element[],
): Generator<InTextRangeLocator, undefined> {
  const index = paragraphs.findIndex(({ id }) => id === start.prefixedParagraphId)
  if (index < 0) return
  const remainingParagraphs = step > 0 ? paragraphs.slice(index) : paragraphs.slice(0, index + 1).reverse()
  for (const paragraph of remainingParagraphs) {
    const words = getWords(paragraph)
    if (step > 0) yield* words.filter(({ endLocator }) => endLocator.follows(start))
    else yield* words.filter(({ startLocator }) => startLocator.precedes(start)).reverse()
  }
}
