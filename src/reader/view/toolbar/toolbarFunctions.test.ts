import { expect, test } from 'vitest'
import { findChapterTitle } from '@/reader/publication/findChapter'
import { findParagraphAtPercent } from '@/reader/view/toolbar/findParagraphAtPercent'
import { formatHoursAndMinutes } from '@/reader/view/toolbar/formatHoursAndMinutes'

const chapters = [5, 20, 40].map((number) => ({ id: `para_${number}`, text: `Chapter ${number}` }))

test.each([
  [5, 8, 'Chapter 5'],
  [39, 41, 'Chapter 20'],
  [90, 95, 'Chapter 40'],
  [1, 3, ''],
  [1, 25, 'Chapter 20'],
])(
  'if the screen begins with paragraph %i and its middle is paragraph %i, the chapter is "%s"',
  (first, middle, title) => {
    expect(findChapterTitle(chapters, first, middle)).toBe(title)
  },
)

test.each([
  [0, 'para_1'],
  [24.9, 'para_1'],
  [60, 'para_2'],
  [100, 'para_4'],
])('at %d % of the book, findParagraphAtPercent returns %s', (percent, paragraph) => {
  const fields = { para_1: 0, para_2: 25, para_3: 75, para_4: 100 }
  const positions = Object.fromEntries(Object.entries(fields).map(([id, position]) => [id, { position }]))
  expect(findParagraphAtPercent(positions, percent)).toBe(paragraph)
})

test.each([
  [300_000, '0:05'],
  [25 * 3_600_000, '25:00'],
])('a duration of %i ms is formatted as "%s"', (duration, text) =>
  expect(formatHoursAndMinutes(duration)).toBe(text),
)
