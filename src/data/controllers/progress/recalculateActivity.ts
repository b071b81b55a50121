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

export interface ReadBook {
  publicationId: string
  wordsByDate: BookProgressDocument['studyItemWordsCountByDates']
  progressSummary: LibraryProgressDocument['progressSummary']
}

const WORDS_DATE_FORMAT = 'YY.MM.DD'

/** The activity with today's record, one for the next day that has a goal, and the achievements that follow. */
export function recalculateActivity(
  { activity, achievement, settings }: Partial<UserActivity>,
  book?: ReadBook,
): UserActivity {
  const goals = new ActivitySettings(settings)
  const today = getReadingDay(DateUtils.get())
  const todayDate = formatActivityDate(today)
  const days = new ActivityDayList(activity ?? [])
  const words = book?.wordsByDate?.[today.format(WORDS_DATE_FORMAT)]?.wordsCount ?? 0
  days.updateActivity(goals.getGoalForDate(today)?.goal ?? 0, today, {
    publicationId: book?.publicationId,
    words,
  })

  const completed = Object.entries(book?.progressSummary ?? {}).flatMap(([id, entry]) =>
    entry.completed && days.hasPublicationInActivity(id) ? [id] : [],
  )

  const next = goals.getNextActivityDate(today)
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
