import { expect, test } from 'vitest'
import { DateUtils } from '@/core/utilities/DateUtils'
import { formatRecentTime } from '@/library/recent/popup/formatRecentTime'

const MINUTE_MS = 60_000
const DAY_MS = 24 * 60 * MINUTE_MS

test.each([
  ['wide', MINUTE_MS, 'about a min. ago'],
  ['narrow', MINUTE_MS, '1 Min'],
  ['wide', 5 * MINUTE_MS, '5 min ago'],
  ['narrow', 5 * MINUTE_MS, '5 Mins'],
  ['narrow', 2 * DAY_MS, '2 D'],
])('on a %s screen, a time %i ms ago is formatted as "%s"', (screen, age, text) => {
  expect(formatRecentTime(DateUtils.get(Date.now() - age), screen === 'narrow')).toBe(text)
})

test('a time more than a month ago is formatted as a date', () => {
  const time = DateUtils.get(Date.now() - 40 * DAY_MS)
  expect(formatRecentTime(time, false)).toBe(time.format('MMM DD, YYYY'))
})

test('the short time format of recent books does not change relative times in other places', () => {
  expect(DateUtils.get(Date.now() - 5 * MINUTE_MS).fromNow()).toBe('5 minutes ago')
})
