import { expect, test } from 'vitest'
import { createParagraphFields } from '@/progress/record/createParagraphFields'
import { mergeAdjacentRanges } from '@/progress/record/mergeAdjacentRanges'
import { fillShortParagraphGaps, selectPreviousPositions } from '@/progress/record/positionsInBook'
import { ReadingRecord } from '@/progress/record/ReadingRecord'
import { InTextLocator } from '@/reader/text/LocatorModel'
import { createProgressRange, type ProgressRange } from '@/reader/tracking/ProgressRange'

/** A hundred paragraphs of ten words each, but for some. */
const fieldsOf = (words: Record<number, number> = {}) => {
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

const range = (first: number, last = first, wordsCount = 1): ProgressRange => ({
  ...createProgressRange(new InTextLocator(first, 0), new InTextLocator(last, 9), 'audio'),
  wordsCount,
})
const show = (ranges: ProgressRange[]) =>
  ranges.map(({ range: { startLocator, endLocator }, wordsCount }) =>
    [startLocator._paragraphNumber, endLocator._paragraphNumber, wordsCount].join(' '),
  )

test.each([
  [[range(5), range(7), range(6)], ['5 7 3']],
  [
    [range(8), range(8)],
    ['8 8 1', '8 8 1'],
  ],
  [
    [range(1), range(3), range(4), range(9)],
    ['1 1 1', '3 4 2', '9 9 1'],
  ],
])('ranges of neighbouring paragraphs are one', (ranges, merged) => {
  expect(show(mergeAdjacentRanges(ranges))).toEqual(merged)
})

test.each([
  [{ 11: 1, 12: 0 }, ['10 13 2']],
  [{ 11: 1, 12: 3 }, ['10 11 1', '13 13 1']],
])('paragraphs too short to be read part nothing: %o', (words, merged) => {
  const filled = fillShortParagraphGaps([range(10), range(13)], fieldsOf(words))
  expect(show(mergeAdjacentRanges(filled))).toEqual(merged)
})

test('earlier positions lie more than a twentieth of the book away', () => {
  const ranges = [range(10), range(50), range(55), range(90), range(50)]
  expect(show(selectPreviousPositions(fieldsOf(), ranges))).toEqual(['90 90 1', '55 55 1'])
})

test('a paragraph that was read in silence and is heard later has one range, and counts for the day twice', () => {
  const record = new ReadingRecord({ ranges: [{ range: 'broken', type: 'audio', date: '', wordsCount: 5 }] })
  const position = new InTextLocator(9, 9)
  record.add(position, { ...range(9), type: 'reading' }, 12)
  record.add(position, range(9), 12)
  record.add(position, range(9), 12)
  expect(record.build().ranges.map(({ type }) => type)).toEqual(['audio', 'audio'])
  expect(record.todayWords).toBe(36)
})
