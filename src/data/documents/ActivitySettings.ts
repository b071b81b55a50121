import type { Dayjs } from 'dayjs'
import { isEqual } from 'es-toolkit'
import type { GoalSettings, WeekdayGoal } from '@/data/documents/UserDocuments'

const DEFAULT_GOAL = 20

const defaults: GoalSettings = {
  goal: DEFAULT_GOAL,
  weekdays: Array.from({ length: 7 }, (_value, day) => ({ day, goal: DEFAULT_GOAL })),
  changedAt: Date.now(),
  isDefault: true,
}

/**
 * Returns whether these are the default settings, not a choice of the user. Old documents lack `isDefault`, so the
 * values are compared.
 */
export const isDefaultGoal = ({ goal, weekdays = [], isDefault }: Partial<GoalSettings>): boolean =>
  isDefault ?? (goal === DEFAULT_GOAL && isEqual(weekdays, defaults.weekdays))

/** The daily reading goal, in minutes for each weekday. The setters are not used at present. */
export class ActivitySettings {
  private goal: number
  /** Contains only the days with a goal, sorted. */
  private weekdays: WeekdayGoal[]
  private changedAt: number
  private readonly isDefault?: boolean

  constructor({ goal, weekdays, changedAt, isDefault }: GoalSettings = defaults) {
    this.goal = goal
    this.weekdays = weekdays
    this.changedAt = changedAt
    this.isDefault = isDefault
  }

  /** Returns undefined for a day without a goal, and null if no weekday has one. */
  getGoalForDate(date: Dayjs): WeekdayGoal | null | undefined {
    return this.weekdays.length ? this.weekdays.find(({ day }) => day === date.day()) : null
  }

  /** Returns the next day after this date that has a goal, or null if no weekday has one. */
  getNextActivityDate(date: Dayjs): Dayjs | null {
    const [first] = this.weekdays
    if (!first) return null
    const next = this.weekdays.find(({ day }) => day > date.day())
    return next ? date.day(next.day) : date.day(first.day).add(7, 'day')
  }

  isValid(): boolean {
    return (
      Number.isSafeInteger(this.goal) && Number.isSafeInteger(this.changedAt) && Array.isArray(this.weekdays)
    )
  }

  setGoal(goal: number): this {
    this.goal = goal
    return this
  }

  setWeekdays(weekdays: WeekdayGoal[]): this {
    this.weekdays = weekdays
    return this
  }

  setChangedAt(changedAt: number): this {
    this.changedAt = changedAt
    return this
  }

  build(): GoalSettings {
    const { goal, weekdays, changedAt, isDefault } = this
    return { goal, weekdays, changedAt, ...(isDefault !== undefined && { isDefault }) }
  }
}
