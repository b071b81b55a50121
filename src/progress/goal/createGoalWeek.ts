import type { Weekday } from '@/core/utilities/DateUtils'
import type { ActivityDay, GoalSettings } from '@/data/documents/UserDocuments'

/** A day of the current week, shown as a ring that fills up while the user reads. */
export interface GoalDay {
  /** 0 is Sunday. */
  index: number
  /** Short name of the weekday, such as "Mo". */
  text: string
  today: boolean
  /** In minutes; 0 without a goal. */
  goal: number
  minutesRead: number
  /** In percent of the goal that was stored with the activity of the day. `goal` can already be a newer one. */
  progress: number
  achievedGoal: boolean
}

/** Combines each day of the week with its activity and goal. A new goal applies from the day on which it was set. */
export function createGoalWeek(
  week: readonly Weekday[],
  days: readonly ActivityDay[],
  settings?: GoalSettings,
): GoalDay[] {
  return week.map(({ name, dayIndex, date, today, timestamp }) => {
    const activity = days.findLast((day) => day.date === date)
    const { goal = 0, minutesRead = 0, achievedGoal = false } = activity ?? {}
    // If the settings were changed today, that was after the start of the day, which is `timestamp`.
    const isAfterChange = settings && (today || timestamp >= settings.changedAt)
    const hasNewGoal = isAfterChange && settings.weekdays?.some(({ day }) => day === dayIndex)
    return {
      index: dayIndex,
      text: name,
      today,
      goal: hasNewGoal ? settings.goal : goal,
      minutesRead,
      progress: goal ? Math.min((minutesRead / goal) * 100, 100) : 0,
      achievedGoal,
    }
  })
}
