import type {
  ActivityDay,
  BookProgressDocument,
  LibraryProgressDocument,
  LibraryProgressEntry,
  UserActivityDocument,
} from '@/data/documents/UserDocuments'
import { UserAchievements } from '@/data/documents/UserAchievements'
import { getReadingDayKey } from '@/data/documents/getReadingDayKey'
import type { BookEntry } from '../../library/publishing/Publication'
import type { SourceParagraph } from './readSourceParagraphs'

interface ReadRange {
  range: string
  words: number
}

const day = 24 * 60 * 60 * 1000
const days = 90
const goal = 20
const wordsPerMinute = 140
/** Today the goal is five words away. */
const wordsToday = goal * wordsPerMinute - 5
const weekdays = Array.from({ length: 7 }, (_none, weekday) => ({ day: weekday, goal }))

const toActivityDate = (time: number): string => `20${getReadingDayKey(time).replaceAll('.', '-')}`

const sum = (numbers: number[]): number => numbers.reduce((total, number) => total + number, 0)

/** One range for each paragraph, as the application writes them. */
export function createBookProgress(bookId: string, read: ReadRange[], time: number): BookProgressDocument {
  const words = sum(read.map((range) => range.words))
  const date = new Date(time).toISOString()
  return {
    _id: `bookprogress-${bookId}`,
    type: 'bookprogress',
    readingCurrentLocator: '',
    audioCurrentLocator: '',
    ranges: read.map((range) => ({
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

/** The last paragraph is on the screen, and its first word was heard last. */
function withPlace(record: BookProgressDocument, last: SourceParagraph | undefined): BookProgressDocument {
  const [firstWord, lastWord] = [last?.words[0], last?.words.at(-1)]
  if (!last || !firstWord || !lastWord) return record
  return {
    ...record,
    readingArea: `${last.number}.${firstWord[0]}--${last.number}.${lastWord[1]}`,
    audioCurrentLocator: `${last.number}.${firstWord[0]}`,
  }
}

/** Goals were reached, missed, and on some days there was none. */
function createActivityDay(bookId: string, now: number, daysAgo: number): ActivityDay {
  const time = now - daysAgo * day
  const dayGoal = daysAgo % 7 === 3 ? 0 : goal
  const readWords = daysAgo ? (daysAgo % 5) * 700 + 350 : wordsToday
  const minutesRead = readWords / wordsPerMinute
  return {
    goal: dayGoal,
    totalWords: readWords,
    minutesRead,
    date: toActivityDate(time),
    achievedGoal: dayGoal > 0 && minutesRead >= dayGoal,
    publications: { [bookId]: { readWords, changedAt: time } },
    changedAt: time,
  }
}

function createActivity(books: BookEntry[], userId: string, now: number): UserActivityDocument {
  const activity = Array.from({ length: days }, (_none, index) => {
    const daysAgo = days - 1 - index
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
    settings: { goal, weekdays, changedAt: now - days * day },
  }
}

/** The first book is read to its middle, the second one to its end, the others to a part. */
export function createProgressDocuments(
  books: BookEntry[],
  readParagraphs: (bookId: string) => SourceParagraph[],
  userId: string,
): [LibraryProgressDocument, UserActivityDocument, ...BookProgressDocument[]] {
  const now = Date.now()
  const userActivity = createActivity(books, userId, now)
  const shares = [1 / 2, 1, 1 / 3, 1 / 4, 1 / 5]
  const summary: Record<string, LibraryProgressEntry> = {}
  const records = books.map(({ id, wordsCount }, index) => {
    const paragraphs = readParagraphs(id)
    const read = paragraphs.slice(0, Math.ceil(paragraphs.length * (shares[index] ?? 1)))
    const ranges = read.map(({ number, words }) => ({
      range: `${number}.${words[0]?.[0]}.${words.at(-1)?.[1]}`,
      words: words.length,
    }))
    const isToday = index === 1
    const time = isToday ? now : now - (index + 1) * day
    const record = withPlace(createBookProgress(id, ranges, time), read.at(-1))
    // It was read again and again, on the days of which the activity tells.
    const readingDays = userActivity.activity.filter(({ publications }) => id in publications)
    record.studyItemWordsCountByDates = Object.fromEntries(
      readingDays.map(({ changedAt, totalWords }) => [
        getReadingDayKey(changedAt),
        { wordsCount: totalWords },
      ]),
    )
    const readWords = sum(ranges.map(({ words }) => words))
    const readPercent = Math.min(Math.round((readWords / wordsCount) * 10_000) / 100, 100)
    const completed = readPercent >= 95
    const startAt = readingDays[0]?.changedAt ?? time
    const endAt = completed ? time : null
    summary[id] = { readPercent, completed, totalWordsPerBook: wordsCount, readWords, startAt, endAt }
    return record
  })
  const library: LibraryProgressDocument = {
    _id: `libraryprogress-${userId}`,
    type: 'libraryProgress',
    userId,
    createdAt: now - days * day,
    progressSummary: summary,
  }
  return [library, userActivity, ...records]
}
