import type { Dayjs } from 'dayjs'
import { AppConstants } from '@/core/constants/AppConstants'
import type { ReadStore } from '@/core/store'
import { getReadingDay } from '@/core/utilities/getReadingDay'

/**
 * Returns how much of the daily goal the user has reached, in per cent. Until 4 a.m., the minutes of the previous day
 * count, but for the goal of the new day.
 */
export function getDailyProgress(store: ReadStore, now: Dayjs): number {
  const goals = store.getters['ActivityStore/getUserActivitySettings']?.weekdays ?? []
  const goal = goals.find(({ day }) => day === now.day())?.goal
  const readingDay = getReadingDay(now).format(AppConstants.USER_ACTIVITY_DATE_FORMAT)
  const [activity] = store.getters['ActivityStore/getUserActivity'](readingDay)
  return goal && activity ? (activity.minutesRead / goal) * 100 : 0
}
