/*
 * Checks how `recalculateActivity` assigns words to days, decides whether goals are met, and
 * maintains the record of the next day with a goal. Only `Date` is faked, and each test sets the
 * clock itself. Results are passed into later calls, as the stored activity would be.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { recalculateActivity } from '@/data/controllers/progress/recalculateActivity'

beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => void vi.useRealTimers())

/** 2024-03-01 is a Friday. */
const friday = (hours: number) => vi.setSystemTime(new Date(2024, 2, 1, hours))

const read = (publicationId: string, wordsCount: number, date = '24.03.01') => ({
  publicationId,
  wordsByDate: { [date]: { wordsCount } },
  progressSummary: {},
})

const settings = (goal: number, ...days: number[]) => ({
  goal,
  weekdays: days.map((day) => ({ day, goal })),
  changedAt: 1,
})

// At 2:00 it is still Thursday's reading day. The 7 words are dated Friday, which is neither today
// nor past, so they are not counted yet.
test.each([
  [2, '2024-02-29', 0],
  [4, '2024-03-01', 7],
])('a new day begins at 4:00: at %i:00, it is %s', (hours, date, totalWords) => {
  friday(hours)
  expect(recalculateActivity({}, read('a', 7)).activity[0]).toMatchObject({ date, totalWords })
})

test('a daily goal is achieved when the words read in all publications add up to it', () => {
  friday(12)
  const first = recalculateActivity({ settings: settings(20, 5) }, read('a', 2000))
  const missed = recalculateActivity(first, read('b', 799))
  expect(missed.activity[0]).toMatchObject({ totalWords: 2799, achievedGoal: false })
  // The count replaces the 799 words of the same publication instead of adding to them: 2000 + 800
  // = 2800, which is 20 minutes at 140 words each.
  const reached = recalculateActivity(missed, read('b', 800))
  expect(reached.activity[0]).toMatchObject({ totalWords: 2800, minutesRead: 20, achievedGoal: true })
  expect(reached.achievement).toMatchObject({ totalRead: 20, bestStreak: 1 })
})

test('there is always a record for the next day with a goal, also after the goals were changed', () => {
  friday(12)
  const dates = (activity: { date: string; goal: number }[]) =>
    activity.map(({ date, goal }) => `${date} ${goal}`)
  const weekly = recalculateActivity({ settings: settings(20, 1, 5) }, read('a', 7))
  expect(dates(weekly.activity)).toEqual(['2024-03-01 20', '2024-03-04 20'])
  // Monday already has a record, so only today's goal rises to 30.
  const higher = recalculateActivity({ ...weekly, settings: settings(30, 1, 5) })
  expect(dates(higher.activity)).toEqual(['2024-03-01 30', '2024-03-04 20'])
  // Saturday has no record yet, so Monday's obsolete one is deleted before Saturday's is added.
  const moved = recalculateActivity({ ...weekly, settings: settings(20, 6) })
  expect(dates(moved.activity)).toEqual(['2024-03-01 0', '2024-03-02 20'])
  expect(dates(recalculateActivity({ ...weekly, settings: settings(20) }).activity)).toEqual(['2024-03-01 0'])
})

test('a past day includes words that were read on another device, and keeps its goal', () => {
  friday(12)
  const first = recalculateActivity({ settings: settings(5, 5) }, read('a', 600))
  vi.setSystemTime(new Date(2024, 2, 2, 12))
  const changed = { ...first, settings: settings(9, 5, 6) }
  // 700 words are 5 minutes, which meets Friday's old goal. The new goal of 9 would be missed.
  const [raised] = recalculateActivity(changed, read('a', 700)).activity
  expect(raised).toMatchObject({ date: '2024-03-01', goal: 5, totalWords: 700, achievedGoal: true })
  // A lower count does not reduce a past day. The 600 also shows that the call above left
  // `changed` as it was.
  expect(recalculateActivity(changed, read('a', 500)).activity[0]).toMatchObject({ totalWords: 600 })
})
