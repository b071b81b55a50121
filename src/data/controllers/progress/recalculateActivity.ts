import type { Dayjs } from 'dayjs'
import { mapKeys } from 'es-toolkit'
import { DateUtils } from '@/core/utilities/DateUtils'
import { getReadingDay } from '@/core/utilities/getReadingDay'
import { ActivityDayList, formatActivityDate } from '@/data/controllers/progress/ActivityDayList'
import { ActivitySettings } from '@/data/documents/ActivitySettings'
import { UserAchievements } from '@/data/documents/UserAchievements'
import type {
  BookProgressDocument,
  LibraryProgressDocument,
  UserActivityDocument,
} from '@/data/documents/UserDocuments'

export type UserActivity = Pick<UserActivityDocument, 'activity' | 'achievement' | 'settings'>

/** What the user has read of one book, and their progress in all books. */
export interface BookActivity {
  publicationId: string
  wordsByDate: BookProgressDocument['studyItemWordsCountByDates']
  progressSummary: LibraryProgressDocument['progressSummary']
}

/** Converts a date of the book progress, "24.03.01", to a date of the activity, "2024-03-01". */
const toActivityDate = (bookDate: string): string => `20${bookDate.replaceAll('.', '-')}`

/** Updates today's record and, in case the user has read on another device, those of past days. */
function updateReadWords(
  days: ActivityDayList,
  goals: ActivitySettings,
  today: Dayjs,
  book: BookActivity | undefined,
): void {
  const todayDate = formatActivityDate(today)
  const wordsByDate = mapKeys(book?.wordsByDate ?? {}, (_words, date) => toActivityDate(date))
  days.updateActivity(goals.getGoalForDate(today)?.goal ?? 0, today, {
    publicationId: book?.publicationId,
    words: wordsByDate[todayDate]?.wordsCount ?? 0,
  })
  if (!book) return
  for (const [date, { wordsCount }] of Object.entries(wordsByDate)) {
    const isPast = date < todayDate
    if (isPast) days.raiseWordCount(date, { publicationId: book.publicationId, words: wordsCount })
  }
}

/** Adds a record for the next day with a goal if there is none. */
function addNextDay(days: ActivityDayList, goals: ActivitySettings, today: Dayjs): void {
  const next = goals.getNextActivityDate(today)
  const hasRecord = next && days.getActivityByDate(formatActivityDate(next))
  if (hasRecord) return
  // A new day has begun or the goals were changed. Other future records are then obsolete.
  days.deleteActivitiesAfterDate(formatActivityDate(today))
  if (next) days.updateActivity(goals.getGoalForDate(next)?.goal ?? goals.build().goal, next, { words: 0 })
}

/** Returns the activity with updated achievements, a record for today, and one for the next day with a goal. */
export function recalculateActivity(
  { activity, achievement, settings }: Partial<UserActivity>,
  book?: BookActivity,
): UserActivity {
  const goals = new ActivitySettings(settings)
  const days = new ActivityDayList(activity ?? [])
  const today = getReadingDay(DateUtils.get())
  updateReadWords(days, goals, today, book)
  // Must be listed before `addNextDay` deletes days.
  const completedBooks = Object.entries(book?.progressSummary ?? {})
    .filter(([id, { completed }]) => completed && days.hasPublicationInActivity(id))
    .map(([id]) => id)
  addNextDay(days, goals, today)

  const allDays = days.build()
  const achievements = new UserAchievements(achievement)
  achievements.calcAchievements(allDays.filter(({ date }) => date <= formatActivityDate(today)))
  if (book) achievements.setCompletedBooks(completedBooks)
  return { activity: allDays, achievement: achievements.build(), settings: goals.build() }
}
