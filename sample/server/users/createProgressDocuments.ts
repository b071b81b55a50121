import { groupBy, mapValues, sumBy } from 'es-toolkit'
import { AppConstants } from '@/core/constants/AppConstants'
import { getReadingDayKey } from '@/data/documents/getReadingDayKey'
import { summarizeActivityDay } from '@/data/documents/summarizeActivityDay'
import { UserAchievements } from '@/data/documents/UserAchievements'
import type {
  ActivityDay,
  BookProgressDocument,
  LibraryProgressDocument,
  LibraryProgressEntry,
  UserActivityDocument,
} from '@/data/documents/UserDocuments'
import { dailyGoal, type ReadingSession } from './createReadingHistory'
import type { SourceParagraph } from './readSourceParagraphs'

interface ProgressRange {
  /** The locator of the range. */
  range: string
  words: number
}

const weekdays = Array.from({ length: 7 }, (_none, weekday) => ({ day: weekday, goal: dailyGoal }))

const countWords = (sessions: readonly ReadingSession[]): number =>
  sumBy(sessions, ({ paragraphs }) => sumBy(paragraphs, ({ words }) => words.length))

/**
 * Creates the reading record of a book. There should be one range for each paragraph, as the application saves them.
 */
export function createBookProgress(
  bookId: string,
  sessions: { time: number; ranges: ProgressRange[] }[],
): BookProgressDocument {
  const sessionsByDay = groupBy(sessions, ({ time }) => getReadingDayKey(time))
  return {
    _id: `bookprogress-${bookId}`,
    type: 'bookprogress',
    readingCurrentLocator: '',
    audioCurrentLocator: '',
    ranges: sessions.flatMap(({ time, ranges }) =>
      ranges.map(({ range, words }) => ({
        range,
        type: 'audio',
        date: new Date(time).toISOString(),
        wordsCount: words,
        ignore: false,
      })),
    ),
    readingArea: '',
    studyItemWordsCountByDates: mapValues(sessionsByDay, (daySessions) => ({
      wordsCount: sumBy(daySessions, ({ ranges }) => sumBy(ranges, ({ words }) => words)),
    })),
    modifiedAt: Math.max(...sessions.map(({ time }) => time)),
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

function createReadingRecord(bookId: string, sessions: ReadingSession[]): BookProgressDocument {
  const record = createBookProgress(
    bookId,
    sessions.map(({ time, paragraphs }) => ({
      time,
      ranges: paragraphs.map(({ number, words }) => ({
        range: `${number}.${words[0]?.[0]}.${words.at(-1)?.[1]}`,
        words: words.length,
      })),
    })),
  )
  setReadingPosition(record, sessions.at(-1)?.paragraphs.at(-1))
  return record
}

/** Creates the summary of the user's progress in a book. */
function createSummaryEntry(sessions: ReadingSession[]): LibraryProgressEntry {
  const times = sessions.map(({ time }) => time)
  const totalWordsPerBook = sessions[0]?.book.wordsCount ?? 0
  const readWords = countWords(sessions)
  const readPercent = Math.min(Math.round((readWords / totalWordsPerBook) * 10_000) / 100, 100)
  const completed = readPercent >= AppConstants.COMPLETED_PERCENT_BORDER
  return {
    readPercent,
    completed,
    totalWordsPerBook,
    readWords,
    startAt: Math.min(...times),
    endAt: completed ? Math.max(...times) : null,
  }
}

/** Creates the activity of a day on which the user has read. */
function createActivityDay(dayKey: string, sessions: ReadingSession[]): ActivityDay {
  const changedAt = Math.max(...sessions.map(({ time }) => time))
  const sessionsByBook = groupBy(sessions, ({ book }) => book.id)
  return {
    goal: dailyGoal,
    ...summarizeActivityDay(dailyGoal, countWords(sessions)),
    date: `20${dayKey.replaceAll('.', '-')}`,
    publications: mapValues(sessionsByBook, (bookSessions) => ({
      readWords: countWords(bookSessions),
      changedAt,
    })),
    changedAt,
  }
}

/** Creates the summary of the user's progress in all books, their daily activity, and a reading record for each book. */
export function createProgressDocuments(
  history: ReadingSession[],
  userId: string,
): [LibraryProgressDocument, UserActivityDocument, ...BookProgressDocument[]] {
  const startedAt = Math.min(...history.map(({ time }) => time))
  const sessionsByBook = groupBy(history, ({ book }) => book.id)
  const progressSummary = mapValues(sessionsByBook, createSummaryEntry)
  const activity = Object.entries(groupBy(history, ({ time }) => getReadingDayKey(time))).map(
    ([dayKey, sessions]) => createActivityDay(dayKey, sessions),
  )
  const completedBooks = Object.keys(progressSummary).filter((id) => progressSummary[id]?.completed)
  return [
    {
      _id: `libraryprogress-${userId}`,
      type: 'libraryProgress',
      userId,
      createdAt: startedAt,
      progressSummary,
    },
    {
      _id: `useractivity-${userId}`,
      type: 'userActivity',
      userId,
      activity,
      achievement: new UserAchievements()
        .calcAchievements(activity)
        .setCompletedBooks(completedBooks)
        .build(),
      settings: { goal: dailyGoal, weekdays, changedAt: startedAt },
    },
    ...Object.entries(sessionsByBook).map(([bookId, sessions]) => createReadingRecord(bookId, sessions)),
  ]
}
