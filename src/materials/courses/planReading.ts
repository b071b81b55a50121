import { WeekDays, type WeekDay } from '@/materials/courses/WeekDays'

interface ReadingPlan {
  /** Midnight in UTC. */
  firstDay: number
  weekDays: readonly WeekDay[]
  /** How many days it takes. */
  readingDays: number
}

/** Calendar days are counted in UTC, where each has 24 hours. */
const DAY = 86_400_000
const LONGEST_PLAN = 1000

const weekDaysFromSunday = [WeekDays.SUNDAY, ...Object.values(WeekDays).slice(0, -1)]

export const countReadingDays = (readingTime: number, dailyWork: number): number =>
  Math.ceil((readingTime || 0) / dailyWork)

/** The day after the last reading day; where none comes, the search ends after 1000 days. */
export function getEndDate({ firstDay, weekDays, readingDays }: ReadingPlan): number {
  let found = 0
  let walked = 0
  while (found < readingDays && walked < LONGEST_PLAN) {
    const weekDay = weekDaysFromSunday[new Date(firstDay + walked * DAY).getUTCDay()]
    if (weekDay && weekDays.includes(weekDay)) found += 1
    walked += 1
  }
  return firstDay + walked * DAY
}
