/*
 * Runs `getDailyProgress` at four moments around the change of day, with a fixed activity list and
 * a different goal for each weekday.
 */
import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { ActivityDay } from '@/data/documents/UserDocuments'
import { getDailyProgress } from './getDailyProgress'

/**
 * Day.js counts weekdays from Sunday as 0, and 1 January 2026 is a Thursday.
 */
const THURSDAY = { day: 4, goal: 20 }
const FRIDAY = { day: 5, goal: 40 }
const activity = [
  { date: '2026-01-01', minutesRead: 10 },
  { date: '2026-01-02', minutesRead: 30 },
]

// At 2 a.m. on Friday, Thursday's 10 minutes count for Friday's goal of 40, which gives 25. From 4
// a.m., Friday's own 30 minutes give 75.
test.each([
  ['2026-01-01T12:00', 50],
  // Until 4 a.m., the minutes of the previous day count, but already for the goal of the new day.
  ['2026-01-02T02:00', 25],
  ['2026-01-02T04:00', 75],
  ['2026-01-03T12:00', 0],
])('at %s, the user has reached %d % of the daily goal', (now, expected) => {
  const store = createStoreForTest({
    ActivityStore: {
      getters: {
        getUserActivitySettings: () => ({ goal: 20, weekdays: [THURSDAY, FRIDAY], changedAt: 0 }),
        getUserActivity:
          () =>
          (from = '') =>
            activity.filter(({ date }) => date >= from) as ActivityDay[],
      },
    },
  })
  expect(getDailyProgress(store, dayjs(now))).toBe(expected)
})
