import { sumBy } from 'es-toolkit'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { BookEntry } from '../../library/publishing/Publication'
import { createProgressDocuments } from './createProgressDocuments'
import { createReadingHistory } from './createReadingHistory'

const timeZone = process.env.TZ

beforeEach(() => {
  process.env.TZ = 'Europe/Berlin'
  vi.useFakeTimers({ toFake: ['Date'] })
})
afterEach(() => {
  process.env.TZ = timeZone
  vi.useRealTimers()
})

test.each([
  ['in the evening', '2027-03-01T20:00', '2027-03-01'],
  ['at night, before the reading day begins', '2027-01-01T03:59', '2026-12-31'],
  ['on the day after the clocks have changed', '2027-03-29T04:30', '2027-03-29'],
])(
  'if the sample server first starts %s, the daily activity of the sample user matches their progress in each book',
  (_title, time, today) => {
    vi.setSystemTime(new Date(time))
    const novella = { id: 'the-tall-chair', wordsCount: 6546 } as BookEntry
    const shortBook = { id: 'half-a-map', wordsCount: 244 } as BookEntry
    const history = createReadingHistory(novella, [shortBook])
    const [{ progressSummary }, { activity, achievement }] = createProgressDocuments(history, 'reader')

    for (const { id, wordsCount } of [novella, shortBook]) {
      const words = sumBy(activity, ({ publications }) => publications[id]?.readWords ?? 0)
      expect(words).toBe(progressSummary[id]?.readWords)
      expect(words).toBeLessThanOrEqual(wordsCount)
    }
    expect(activity.at(-1)).toMatchObject({ date: today, achievedGoal: false })
    expect(achievement).toMatchObject({ bestStreak: 2, completedBooks: ['half-a-map'] })
  },
)
