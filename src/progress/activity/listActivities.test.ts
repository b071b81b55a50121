import { expect, test } from 'vitest'
import type { ActivityDay } from '@/data/documents/UserDocuments'
import { BookRecord } from '@/library/records/BookRecord'
import { createProgressSummary } from '@/library/records/PublicationProgressSummary'
import {
  filterBooks,
  groupByDay,
  listActivitiesByBook,
  listActivitiesByDate,
} from '@/progress/activity/listActivities'

const books = new Map(
  [
    { id: 'fox', name: 'The Fox (and I)', author: 'Ada Quill' },
    { id: 'owl', name: 'An Owl' },
  ].map((book) => [book.id, new BookRecord(book)]),
)
const findBook = (id: string) => books.get(id)

const createDay = (date: string, words: Record<string, [readWords: number, changedAt: number]>) =>
  ({
    date,
    publications: Object.fromEntries(
      Object.entries(words).map(([id, [readWords, changedAt]]) => [id, { readWords, changedAt }]),
    ),
  }) as ActivityDay

const days = [
  createDay('2024-03-04', { fox: [280, 10], owl: [140, 40] }),
  createDay('2024-03-05', { fox: [420, 30], gone: [60, 20] }),
]

test('listActivitiesByBook adds up the words of each book and lists the latest book first', () => {
  const rows = listActivitiesByBook(days, findBook, () => createProgressSummary())
  expect(rows.map(({ book, readWords, readeTime }) => [book.name, readWords, Math.floor(readeTime)])).toEqual(
    [
      ['An Owl', 140, 1],
      ['The Fox (and I)', 700, 5],
      ['Unpublished book', 60, 0],
    ],
  )
})

test('groupByDay returns one group for each day, with all books of that day', () => {
  const groups = groupByDay(listActivitiesByDate(days, findBook))
  expect(groups.map(({ day, rows }) => [day.date, ...rows.map(({ book }) => book.id)])).toEqual([
    ['2024-03-04', 'owl', 'fox'],
    ['2024-03-05', 'fox', 'gone'],
  ])
})

test.each([
  ['', ['owl', 'fox', 'gone']],
  ['(AND', ['fox']],
  ['quill', ['fox']],
  ['.', []],
])('searching the activities for "%s" returns the books %j', (text, ids) => {
  const rows = listActivitiesByBook(days, findBook, () => createProgressSummary())
  expect(filterBooks(rows, text).map(({ book }) => book.id)).toEqual(ids)
})
