import dayjs from 'dayjs'
import { AppConstants } from '@/core/constants/AppConstants'
import { getReadingDay } from '@/core/utilities/getReadingDay'
import type { BookEntry } from '../../library/publishing/Publication'
import { readSourceParagraphs, type SourceParagraph } from './readSourceParagraphs'

/** The paragraphs that the user read in a book at one time. */
export interface ReadingSession {
  book: BookEntry
  time: number
  paragraphs: SourceParagraph[]
}

/** In minutes a day. */
export const dailyGoal = 10
export const novellaStartDaysAgo = 9
/** The days on which the user read the novella, and for how long. Today, they have nearly reached the daily goal. */
const novellaEvenings = [
  { daysAgo: novellaStartDaysAgo, minutes: 4 },
  { daysAgo: 2, minutes: dailyGoal + 1 },
  { daysAgo: 1, minutes: dailyGoal + 1 },
  { daysAgo: 0, minutes: dailyGoal },
]
/** In days. The time between two short books, and between the last one and the novella. */
const shortBookInterval = 3
const EVENING_HOUR = 20

/** Returns the next paragraphs, from `start` on, that can be read in less than this time. */
function listNextParagraphs(
  paragraphs: SourceParagraph[],
  start: number,
  minutes: number,
): SourceParagraph[] {
  let end = start
  let words = 0
  for (const paragraph of paragraphs.slice(start)) {
    words += paragraph.words.length
    if (words >= minutes * AppConstants.DEFAULT_AUDIO_SPEED) break
    end += 1
  }
  return paragraphs.slice(start, end)
}

/**
 * Creates the reading history of the sample user, which ends now. They read the short books in this order, but only
 * the first half of every fifth one, and then the first part of the novella.
 */
export function createReadingHistory(novella: BookEntry, shortBooks: BookEntry[]): ReadingSession[] {
  const now = dayjs()
  const getTime = (daysAgo: number): number =>
    daysAgo ? getReadingDay(now).subtract(daysAgo, 'day').hour(EVENING_HOUR).valueOf() : now.valueOf()
  const shortSessions = shortBooks.map((book, index) => {
    const paragraphs = readSourceParagraphs(book.id)
    const isHalfRead = index % 5 === 3
    return {
      book,
      time: getTime(novellaStartDaysAgo + (shortBooks.length - index) * shortBookInterval),
      paragraphs: isHalfRead ? paragraphs.slice(0, Math.ceil(paragraphs.length / 2)) : paragraphs,
    }
  })
  const novellaParagraphs = readSourceParagraphs(novella.id)
  let position = 0
  const novellaSessions = novellaEvenings.map(({ daysAgo, minutes }) => {
    const paragraphs = listNextParagraphs(novellaParagraphs, position, minutes)
    position += paragraphs.length
    return { book: novella, time: getTime(daysAgo), paragraphs }
  })
  return [...shortSessions, ...novellaSessions]
}
