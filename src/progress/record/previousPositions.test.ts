import { expect, test } from 'vitest'
import { createParagraphFields } from '@/progress/record/createParagraphFields'
import { mergeAdjacentRanges } from '@/progress/record/mergeAdjacentRanges'
import { fillShortParagraphGaps, selectPreviousPositions } from '@/progress/record/previousPositions'
import { InTextLocator } from '@/reader/text/LocatorModel'
import { createProgressRange, type ProgressRange } from '@/reader/tracking/ProgressRange'

/** Creates 100 paragraphs of 10 words each, except those in `words`. */
const createParagraphs = (words: Record<number, number> = {}) => {
  const numbers = Array.from({ length: 100 }, (_none, index) => index + 1)
  const paragraphs = numbers.map((number, index) => ({
    id: `para_${number}`,
    index,
    paraNum: number,
    words: words[number] ?? 10,
  }))
  return createParagraphFields(Object.fromEntries(paragraphs.map((entry) => [entry.id, entry])), {
    wordsCount: paragraphs.reduce((sum, entry) => sum + entry.words, 0),
  })
}

const createRange = (first: number, last = first, wordsCount = 1): ProgressRange => ({
  ...createProgressRange(new InTextLocator(first, 0), new InTextLocator(last, 9), 'audio'),
  wordsCount,
})
/** Lists the first paragraph, the last paragraph and the number of words of each range. */
const summarize = (ranges: ProgressRange[]) =>
  ranges.map(({ range: { startLocator, endLocator }, wordsCount }) =>
    [startLocator._paragraphNumber, endLocator._paragraphNumber, wordsCount].join(' '),
  )

test.each([
  ['5, 7 and 6', [createRange(5), createRange(7), createRange(6)], ['5 7 3']],
  ['8 and 8', [createRange(8), createRange(8)], ['8 8 1', '8 8 1']],
  [
    '1, 3, 4 and 9',
    [createRange(1), createRange(3), createRange(4), createRange(9)],
    ['1 1 1', '3 4 2', '9 9 1'],
  ],
])('only ranges whose paragraphs follow each other are merged: paragraphs %s', (_title, ranges, merged) => {
  expect(summarize(mergeAdjacentRanges(ranges))).toEqual(merged)
})

test.each([
  [{ 11: 1, 12: 0 }, ['10 13 2']],
  [{ 11: 1, 12: 3 }, ['10 11 1', '13 13 1']],
])(
  'ranges are merged only across paragraphs of fewer than two words (words by paragraph: %o)',
  (words, merged) => {
    const filled = fillShortParagraphGaps([createRange(10), createRange(13)], createParagraphs(words))
    expect(summarize(mergeAdjacentRanges(filled))).toEqual(merged)
  },
)

test('previous positions are more than 5 % of the book apart', () => {
  const ranges = [createRange(10), createRange(50), createRange(55), createRange(90), createRange(50)]
  expect(summarize(selectPreviousPositions(createParagraphs(), ranges))).toEqual(['90 90 1', '55 55 1'])
})
