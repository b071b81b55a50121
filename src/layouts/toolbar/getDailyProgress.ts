import type { Dayjs } from 'dayjs'
import { AppConstants } from '@/core/constants/AppConstants'
import type { ReadStore } from '@/core/store'
import { getReadingDay } from '@/core/utilities/getReadingDay'

/** What was read on this reading day, in per cent of the calendar day's goal. */
export function getDailyProgress(store: ReadStore, now: Dayjs): number {
  const goals = store.getters['ActivityStore/getUserActivitySettings']?.weekdays ?? []
  const goal = goals.find(({ day }) => day === now.day())?.goal
  const readingDay = getReadingDay(now).format(AppConstants.USER_ACTIVITY_DATE_FORMAT)
  const [activity] = store.getters['ActivityStore/getUserActivity'](readingDay)
  return goal && activity ? (activity.minutesRead / goal) * 100 : 0
}
