import { expect, test } from 'vitest'
import type { Weekday } from '@/core/utilities/DateUtils'
import type { ActivityDay, GoalSettings } from '@/data/documents/UserDocuments'
import { createGoalWeek } from '@/progress/goal/createGoalWeek'

const monday = new Date(2024, 2, 4).getTime()
const dayLength = 86_400_000

/** Monday to Sunday; today is Wednesday. */
const week: Weekday[] = ['Mo', 'Tu', 'We', 'Th', 'Fr', 'Sa', 'Su'].map((name, position) => ({
  name,
  dayIndex: (position + 1) % 7,
  date: `2024-03-${String(position + 4).padStart(2, '0')}`,
  today: position === 2,
  timestamp: monday + position * dayLength,
}))
const createDay = (date: string, fields: Partial<ActivityDay>) => ({ date, ...fields }) as ActivityDay
const days = [
  createDay('2024-03-04', { goal: 20, minutesRead: 30, achievedGoal: true }),
  createDay('2024-03-05', { minutesRead: 9 }),
  createDay('2024-03-06', { goal: 20, minutesRead: 5 }),
]
const settings: GoalSettings = {
  goal: 45,
  changedAt: monday + 2.5 * dayLength,
  weekdays: [0, 1, 2, 3, 4].map((weekday) => ({ day: weekday, goal: 45 })),
}

test('a new goal applies from the day on which it was set', () => {
  const shown = createGoalWeek(week, days, settings).map(({ text, goal, progress }) => [text, goal, progress])
  expect(shown).toEqual([
    ['Mo', 20, 100],
    ['Tu', 0, 0],
    ['We', 45, 25],
    ['Th', 45, 0],
    ['Fr', 0, 0],
    ['Sa', 0, 0],
    ['Su', 45, 0],
  ])
})

test('a week without activity consists of seven days without goal or progress', () => {
  expect(createGoalWeek(week, [])).toHaveLength(7)
  expect(createGoalWeek(week, []).every(({ goal, progress }) => goal + progress === 0)).toBe(true)
})
