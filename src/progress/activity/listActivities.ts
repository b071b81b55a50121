import { AppConstants } from '@/core/constants/AppConstants'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import type { ActivityDay } from '@/data/documents/UserDocuments'
import { BookRecord } from '@/library/records/BookRecord'
import type { PublicationProgressSummary } from '@/library/records/PublicationProgressSummary'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

/**
 * How much of a book the user read in a period. The fields from `PublicationProgressSummary` describe the whole
 * progress in the book, not only this period.
 */
export interface BookActivityView extends Pick<
  PublicationProgressSummary,
  'startAt' | 'endAt' | 'completed' | 'readPercent' | 'readingDaysAmount'
> {
  book: PublicationRecord
  readWords: number
  /** Reading time in minutes, estimated from the number of words. The name is misspelt. */
  readeTime: number
  readPages: number
  changedAt: number
}

/** How much of a book the user read on one day. The fields from `ActivityDay` describe the whole day, not the book. */
export interface DayActivityView extends Pick<ActivityDay, 'date' | 'goal' | 'totalWords' | 'achievedGoal'> {
  book: PublicationRecord
  readWords: number
  changedAt: number
}

type FindBook = (id: string) => PublicationRecord | null | undefined

// `DEFAULT_AUDIO_SPEED` is in words per minute.
const { AVERAGE_PAGE_WORDS_COUNT, DEFAULT_AUDIO_SPEED } = AppConstants

const compareNewestFirst = (a: { changedAt: number }, b: { changedAt: number }): number =>
  b.changedAt - a.changedAt

/** Creates a placeholder for a book that is no longer in the catalogue. */
export const createUnpublishedBook = (id: string): PublicationRecord =>
  new BookRecord({
    id,
    name: 'Unpublished book',
    type: PublicationTypes.UNPUBLISHED_DEFAULT_BOOK,
    difficulty: 0,
  })

export const isPublished = ({ type }: PublicationRecord): boolean =>
  type !== PublicationTypes.UNPUBLISHED_DEFAULT_BOOK

/** Returns one row for each book. The book that was read last comes first. */
export function listActivitiesByBook(
  days: readonly ActivityDay[],
  findBook: FindBook,
  getProgress: (id: string) => PublicationProgressSummary,
): BookActivityView[] {
  const sums = new Map<string, { readWords: number; changedAt: number }>()
  for (const { publications } of days) {
    for (const [id, { readWords, changedAt }] of Object.entries(publications)) {
      const sum = sums.get(id) ?? { readWords: 0, changedAt: 0 }
      sums.set(id, {
        readWords: sum.readWords + readWords,
        changedAt: Math.max(sum.changedAt, changedAt),
      })
    }
  }
  return [...sums]
    .map(([id, sum]) => {
      const { startAt, endAt, completed, readPercent, readingDaysAmount } = getProgress(id)
      return {
        ...sum,
        startAt,
        endAt,
        completed,
        readPercent,
        readingDaysAmount,
        book: findBook(id) ?? createUnpublishedBook(id),
        readeTime: sum.readWords / DEFAULT_AUDIO_SPEED,
        readPages: sum.readWords / AVERAGE_PAGE_WORDS_COUNT,
      }
    })
    .sort(compareNewestFirst)
}

/** Returns one row for each book and day. The row that was changed last comes first. */
export const listActivitiesByDate = (days: readonly ActivityDay[], findBook: FindBook): DayActivityView[] =>
  days
    .flatMap(({ date, goal, totalWords, achievedGoal, publications }) =>
      Object.entries(publications).map(([id, { readWords, changedAt }]) => ({
        date,
        goal,
        totalWords,
        achievedGoal,
        readWords,
        changedAt,
        book: findBook(id) ?? createUnpublishedBook(id),
      })),
    )
    .sort(compareNewestFirst)

/** Returns the rows of the books whose title or author contains the text. */
export function filterBooks<Row extends { book: PublicationRecord }>(
  rows: readonly Row[],
  text: string,
): Row[] {
  const searchText = text.toLowerCase()
  return rows.filter(({ book }) =>
    [book.name, book.author].some((name) => (name ?? '').toLowerCase().includes(searchText)),
  )
}

export interface DayGroup {
  /** The first row. Used for the fields that are the same in all rows of the day, such as the date and the goal. */
  day: DayActivityView
  rows: DayActivityView[]
}

export function groupByDay(rows: readonly DayActivityView[]): DayGroup[] {
  const groups = new Map<string, DayGroup>()
  for (const row of rows) {
    const group = groups.get(row.date)
    if (group) group.rows.push(row)
    else groups.set(row.date, { day: row, rows: [row] })
  }
  return [...groups.values()]
}
