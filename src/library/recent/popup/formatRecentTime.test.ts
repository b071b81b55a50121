import { expect, test } from 'vitest'
import { DateUtils } from '@/core/utilities/DateUtils'
import { formatRecentTime } from '@/library/recent/popup/formatRecentTime'

const MINUTE_MS = 60_000
const DAY_MS = 24 * 60 * MINUTE_MS

test.each([
  [5 * MINUTE_MS, false, '5 min ago'],
  [5 * MINUTE_MS, true, '5 Mins'],
  [2 * DAY_MS, true, '2 D'],
])('%i ms ago is formatted, on a narrow screen: %s, as "%s"', (age, isNarrow, text) => {
  expect(formatRecentTime(DateUtils.get(Date.now() - age), isNarrow)).toBe(text)
})

test('a time more than a month ago is formatted as a date', () => {
  const time = DateUtils.get(Date.now() - 40 * DAY_MS)
  expect(formatRecentTime(time, false)).toBe(time.format('MMM DD, YYYY'))
})

test('other relative times keep their usual texts', () => {
  expect(DateUtils.get(Date.now() - 5 * MINUTE_MS).fromNow()).toBe('5 minutes ago')
})
