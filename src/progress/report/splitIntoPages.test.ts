import { expect, test } from 'vitest'
import { splitIntoPages, type MeasuredRow } from '@/progress/report/splitIntoPages'

/** Creates rows of 10 px below one heading of 4 px. */
const createRows = (count: number): MeasuredRow[] =>
  Array.from({ length: count }, (_none, index) => ({
    start: index ? 4 + index * 10 : 0,
    end: 14 + index * 10,
    headingHeight: index ? 4 : 0,
  }))

test.each([
  ['a short list', createRows(2), 24, 100, [[0, 2]]],
  [
    'a list with its heading on every page',
    createRows(7),
    24,
    34,
    [
      [0, 2],
      [2, 5],
      [5, 7],
    ],
  ],
  [
    'rows higher than a page',
    createRows(2),
    5,
    5,
    [
      [0, 1],
      [1, 2],
    ],
  ],
  ['an empty list', [], 5, 5, []],
])('pages break between rows: %s', (_title, rows, firstFreeHeight, freeHeight, pages) => {
  expect(splitIntoPages(rows, firstFreeHeight, freeHeight).map(({ from, to }) => [from, to])).toEqual(pages)
})
