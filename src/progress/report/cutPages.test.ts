import { expect, test } from 'vitest'
import { cutPages, type MeasuredRow } from '@/progress/report/cutPages'

/** Rows of 10 px under one heading of 4 px. */
const listRows = (count: number): MeasuredRow[] =>
  Array.from({ length: count }, (_none, index) => ({
    start: index ? 4 + index * 10 : 0,
    end: 14 + index * 10,
    heading: index ? 4 : 0,
  }))

test.each([
  ['a short list', listRows(2), 24, 100, [[0, 2]]],
  [
    'a list with its heading on every page',
    listRows(7),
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
    listRows(2),
    5,
    5,
    [
      [0, 1],
      [1, 2],
    ],
  ],
  ['nothing', [], 5, 5, []],
])('%s is cut between rows', (_name, rows, firstRoom, room, pages) => {
  expect(cutPages(rows, firstRoom, room).map(({ from, to }) => [from, to])).toEqual(pages)
})
