import { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { extractContent } from '@/reader/text/paragraphText'
import { collectWordsStableOffsets } from '@/reader/text/stableOffsets'

/** On or back, in the order of reading. */
export type WordStep = 1 | -1

const getWords = (paragraph: Element): InTextRangeLocator[] =>
  collectWordsStableOffsets(extractContent(paragraph)).map(
    ([start, end]) =>
      new InTextRangeLocator(new InTextLocator(paragraph.id, start), new InTextLocator(paragraph.id, end)),
  )

/** The drawn words from a place on, the nearest first: one in which the place lies is the first of them. */
export function* iterateWords(
  place: InTextLocator,
  step: WordStep,
  paragraphs: Element[],
): Generator<InTextRangeLocator, undefined> {
  const index = paragraphs.findIndex(({ id }) => id === place.prefixedParagraphId)
  if (index < 0) return
  const way = step > 0 ? paragraphs.slice(index) : paragraphs.slice(0, index + 1).reverse()
  for (const paragraph of way) {
    const words = getWords(paragraph)
    if (step > 0) yield* words.filter(({ endLocator }) => endLocator.follows(place))
    else yield* words.filter(({ startLocator }) => startLocator.precedes(place)).reverse()
  }
}
