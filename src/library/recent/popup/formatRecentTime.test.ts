import { expect, test } from 'vitest'
import { DateUtils } from '@/core/utilities/DateUtils'
import { formatRecentTime } from '@/library/recent/popup/formatRecentTime'

const MINUTE = 60_000

test.each([
  [5 * MINUTE, false, '5 min ago'],
  [5 * MINUTE, true, '5 Mins'],
  [2 * 24 * 60 * MINUTE, true, '2 D'],
])('%i ms ago, on a narrow screen: %s, reads "%s"', (age, isNarrow, text) => {
  expect(formatRecentTime(DateUtils.get(Date.now() - age), isNarrow)).toBe(text)
})

test('after a month the day is told, and other times keep their usual words', () => {
  const time = DateUtils.get(Date.now() - 40 * 24 * 60 * MINUTE)
  expect(formatRecentTime(time, false)).toBe(time.format('MMM DD, YYYY'))
  expect(DateUtils.get(Date.now() - 5 * MINUTE).fromNow()).toBe('5 minutes ago')
})
