import { AppConstants } from '@/core/constants/AppConstants'
import { getReadingDayKey } from '@/data/documents/getReadingDayKey'
import { UserAchievements } from '@/data/documents/UserAchievements'
import type {
  ActivityDay,
  BookProgressDocument,
  LibraryProgressDocument,
  LibraryProgressEntry,
  UserActivityDocument,
} from '@/data/documents/UserDocuments'
import type { BookEntry } from '../../library/publishing/Publication'
import { readSourceParagraphs, type SourceParagraph } from './readSourceParagraphs'

interface ProgressRange {
  /** The locator of the range. */
  range: string
  words: number
}

const dayMs = 24 * 60 * 60 * 1000
/** The number of days with recorded activity, including today. */
const dayCount = 90
/** In minutes a day. */
const dailyGoal = 20
const wordsPerMinute = 140
/** The words that the user has read today: five less than the daily goal, which a few more seconds of reading reach. */
const wordsToday = dailyGoal * wordsPerMinute - 5
const weekdays = Array.from({ length: 7 }, (_none, weekday) => ({ day: weekday, goal: dailyGoal }))

/** Formats the date like "2025-09-01". */
const toActivityDate = (time: number): string => `20${getReadingDayKey(time).replaceAll('.', '-')}`

const sum = (numbers: number[]): number => numbers.reduce((total, number) => total + number, 0)

/**
 * Creates the reading record of a book. There should be one range for each paragraph, as the application saves them.
 */
export function createBookProgress(
  bookId: string,
  ranges: ProgressRange[],
  time: number,
): BookProgressDocument {
  const words = sum(ranges.map((range) => range.words))
  const date = new Date(time).toISOString()
  return {
    _id: `bookprogress-${bookId}`,
    type: 'bookprogress',
    readingCurrentLocator: '',
    audioCurrentLocator: '',
    ranges: ranges.map((range) => ({
      range: range.range,
      type: 'audio',
      date,
      wordsCount: range.words,
      ignore: false,
    })),
    readingArea: '',
    studyItemWordsCountByDates: { [getReadingDayKey(time)]: { wordsCount: words } },
    modifiedAt: time,
  }
}

/** Sets the reading position as if the paragraph were visible and the narration had stopped at its first word. */
function setReadingPosition(record: BookProgressDocument, paragraph: SourceParagraph | undefined): void {
  const [firstWord, lastWord] = [paragraph?.words[0], paragraph?.words.at(-1)]
  if (!paragraph || !firstWord || !lastWord) return
  const { number } = paragraph
  record.readingArea = `${number}.${firstWord[0]}--${number}.${lastWord[1]}`
  record.audioCurrentLocator = `${number}.${firstWord[0]}`
}

/** Creates the activity of one day. The user reached the goal on some days only. Every seventh day has no goal. */
function createActivityDay(bookId: string, now: number, daysAgo: number): ActivityDay {
  const time = now - daysAgo * dayMs
  const goal = daysAgo % 7 === 3 ? 0 : dailyGoal
  const readWords = daysAgo ? (daysAgo % 5) * 700 + 350 : wordsToday
  const minutesRead = readWords / wordsPerMinute
  return {
    goal,
    totalWords: readWords,
    minutesRead,
    date: toActivityDate(time),
    achievedGoal: goal > 0 && minutesRead >= goal,
    publications: { [bookId]: { readWords, changedAt: time } },
    changedAt: time,
  }
}

/** Creates the user's activity. Each day belongs to one of the books; today, it is the second one. */
function createActivity(books: BookEntry[], userId: string, now: number): UserActivityDocument {
  const activity = Array.from({ length: dayCount }, (_none, index) => {
    const daysAgo = dayCount - 1 - index
    const book = daysAgo ? books[daysAgo % books.length] : books[1]
    return createActivityDay(book?.id ?? '', now, daysAgo)
  })
  return {
    _id: `useractivity-${userId}`,
    type: 'userActivity',
    userId,
    activity,
    achievement: new UserAchievements()
      .calcAchievements(activity)
      .setCompletedBooks(books[1] ? [books[1].id] : [])
      .build(),
    settings: { goal: dailyGoal, weekdays, changedAt: now - dayCount * dayMs },
  }
}

/** Creates the summary of a book. `time` is when the user read it last. */
function createSummaryEntry(
  { wordsCount }: BookEntry,
  ranges: ProgressRange[],
  readingDays: ActivityDay[],
  time: number,
): LibraryProgressEntry {
  const readWords = sum(ranges.map(({ words }) => words))
  const readPercent = Math.min(Math.round((readWords / wordsCount) * 10_000) / 100, 100)
  const completed = readPercent >= AppConstants.COMPLETED_PERCENT_BORDER
  return {
    readPercent,
    completed,
    totalWordsPerBook: wordsCount,
    readWords,
    startAt: readingDays[0]?.changedAt ?? time,
    endAt: completed ? time : null,
  }
}

/**
 * Creates the reading records of up to five books, the summary of the user's progress in them, and the daily
 * activity. The user has read half of the first book, the whole second book and smaller parts of the others.
 */
export function createProgressDocuments(
  books: BookEntry[],
  userId: string,
): [LibraryProgressDocument, UserActivityDocument, ...BookProgressDocument[]] {
  const now = Date.now()
  const userActivity = createActivity(books, userId, now)
  const readShares = [1 / 2, 1, 1 / 3, 1 / 4, 1 / 5]
  const progressSummary: Record<string, LibraryProgressEntry> = {}
  const records: BookProgressDocument[] = []
  for (const [index, book] of books.entries()) {
    const paragraphs = readSourceParagraphs(book.id)
    const finishedParagraphs = paragraphs.slice(0, Math.ceil(paragraphs.length * (readShares[index] ?? 1)))
    const ranges = finishedParagraphs.map(({ number, words }) => ({
      range: `${number}.${words[0]?.[0]}.${words.at(-1)?.[1]}`,
      words: words.length,
    }))
    const isReadToday = index === 1
    const time = isReadToday ? now : now - (index + 1) * dayMs
    const readingDays = userActivity.activity.filter(({ publications }) => book.id in publications)
    progressSummary[book.id] = createSummaryEntry(book, ranges, readingDays, time)
    const record = createBookProgress(book.id, ranges, time)
    setReadingPosition(record, finishedParagraphs.at(-1))
    // The word counts of the days have to be the same as in the activity.
    record.studyItemWordsCountByDates = Object.fromEntries(
      readingDays.map(({ changedAt, totalWords }) => [
        getReadingDayKey(changedAt),
        { wordsCount: totalWords },
      ]),
    )
    records.push(record)
  }
  const libraryProgress: LibraryProgressDocument = {
    _id: `libraryprogress-${userId}`,
    type: 'libraryProgress',
    userId,
    createdAt: now - dayCount * dayMs,
    progressSummary,
  }
  return [libraryProgress, userActivity, ...records]
}
