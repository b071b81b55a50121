import type { Weekday } from '@/core/utilities/DateUtils'
import type { ActivityDay, GoalSettings } from '@/data/documents/UserDocuments'

/** A day of the current week, as its ring shows it. */
export interface GoalDay {
  /** 0 is Sunday. */
  index: number
  text: string
  today: boolean
  /** In minutes; 0 without a goal. */
  goal: number
  minutesRead: number
  /** In per cent, of the goal that held on that day. */
  progress: number
  achievedGoal: boolean
}

/** A new goal holds from the day on which it was set. */
export function createGoalWeek(
  week: readonly Weekday[],
  days: readonly ActivityDay[],
  settings?: GoalSettings,
): GoalDay[] {
  return week.map(({ name, dayIndex, date, today, timestamp }) => {
    const record = days.findLast((day) => day.date === date)
    const { goal = 0, minutesRead = 0, achievedGoal = false } = record ?? {}
    const newGoal = settings && (today || timestamp >= settings.changedAt) ? settings : undefined
    const hasNewGoal = newGoal?.weekdays?.some(({ day }) => day === dayIndex)
    return {
      index: dayIndex,
      text: name,
      today,
      goal: newGoal && hasNewGoal ? newGoal.goal : goal,
      minutesRead,
      progress: goal ? Math.min((minutesRead / goal) * 100, 100) : 0,
      achievedGoal,
    }
  })
}
