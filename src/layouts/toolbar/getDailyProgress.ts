import type { Dayjs } from 'dayjs'
import type { ReadStore } from '@/core/store'

const DAY_STARTS_AT = 4

/** What was read on the day that began at 04:00, in per cent of the calendar day's goal. */
export function getDailyProgress(store: ReadStore, now: Dayjs): number {
  const goals = store.getters['ActivityStore/getUserActivitySettings']?.weekdays ?? []
  const goal = goals.find(({ day }) => day === now.day())?.goal
  const readingDay = now.subtract(DAY_STARTS_AT, 'hour').format('YYYY-MM-DD')
  const [activity] = store.getters['ActivityStore/getUserActivity'](readingDay)
  return goal && activity ? (activity.minutesRead / goal) * 100 : 0
}
