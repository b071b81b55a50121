import { WeekDays, type WeekDay } from '@/materials/courses/WeekDays'

interface ReadingPlan {
  /** The time of midnight in UTC. */
  firstDay: number
  /** The weekdays on which the user reads. */
  weekDays: readonly WeekDay[]
  /** The number of days on which the user must read. */
  readingDays: number
}

/** In ms. Days are calculated in UTC, where each has 24 hours. */
const DAY = 86_400_000
/** In days. */
const MAX_DURATION = 1000

/** In the order of `Date.getUTCDay()`. */
const weekDaysFromSunday = [WeekDays.SUNDAY, ...Object.values(WeekDays).slice(0, -1)]

/** Returns how many days it takes to read a book. Both times are in ms. */
export const countReadingDays = (readingTime: number, dailyWork: number): number =>
  Math.ceil((readingTime || 0) / dailyWork)

/** Returns the day after the last reading day. A plan without weekdays would never end, so it ends after 1000 days. */
export function getEndDate({ firstDay, weekDays, readingDays }: ReadingPlan): number {
  let duration = 0
  let finishedReadingDays = 0
  while (finishedReadingDays < readingDays && duration < MAX_DURATION) {
    const weekDay = weekDaysFromSunday[new Date(firstDay + duration * DAY).getUTCDay()]
    if (weekDay && weekDays.includes(weekDay)) finishedReadingDays += 1
    duration += 1
  }
  return firstDay + duration * DAY
}
