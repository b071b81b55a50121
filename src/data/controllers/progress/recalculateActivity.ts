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

/** Returns the activity with updated achievements, a record for today, and one for the next day with a goal. */
export function recalculateActivity(
  { activity, achievement, settings }: Partial<UserActivity>,
  book?: BookActivity,
): UserActivity {
  const goals = new ActivitySettings(settings)
  const today = getReadingDay(DateUtils.get())
  const todayDate = formatActivityDate(today)
  const days = new ActivityDayList(activity ?? [])
  const wordsByDate = mapKeys(book?.wordsByDate ?? {}, (_words, date) => toActivityDate(date))
  const words = wordsByDate[todayDate]?.wordsCount ?? 0
  days.updateActivity(goals.getGoalForDate(today)?.goal ?? 0, today, {
    publicationId: book?.publicationId,
    words,
  })

  // The user may have read on another device on a past day.
  for (const [date, { wordsCount }] of Object.entries(wordsByDate)) {
    if (book && date < todayDate)
      days.raiseWordCount(date, { publicationId: book.publicationId, words: wordsCount })
  }

  const completed = Object.entries(book?.progressSummary ?? {}).flatMap(([id, entry]) =>
    entry.completed && days.hasPublicationInActivity(id) ? [id] : [],
  )

  const next = goals.getNextActivityDate(today)
  // If the next day with a goal has no record, a new day has begun or the goals were changed. Other future records are
  // then obsolete.
  if (!next || !days.getActivityByDate(formatActivityDate(next))) {
    days.deleteActivitiesAfterDate(todayDate)
    if (next) days.updateActivity(goals.getGoalForDate(next)?.goal ?? goals.build().goal, next, { words: 0 })
  }

  const allDays = days.build()
  const achievements = new UserAchievements(achievement)
  achievements.calcAchievements(allDays.filter(({ date }) => date <= todayDate))
  if (book) achievements.setCompletedBooks(completed)
  return { activity: allDays, achievement: achievements.build(), settings: goals.build() }
}
