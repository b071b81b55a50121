import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { DateUtils } from '@/core/utilities/DateUtils'

beforeEach(() => vi.useFakeTimers({ now: new Date(2025, 6, 31, 13, 45), toFake: ['Date'] }))

afterEach(() => {
  vi.useRealTimers()
  DateUtils.setLocale('')
})

test.each([
  ['en', 0, '2025-07-27', 'Thu', 4],
  ['de', 1, '2025-07-28', 'Do.', 3],
  ['fa', 6, '2025-07-26', 'پنج‌شنبه', 5],
])(
  'with the locale "%s", the week starts on the first day of that locale',
  async (language, dayIndex, date, name, position) => {
    await DateUtils.loadLocale(language)
    DateUtils.setLocale(language)
    const week = DateUtils.getWeekdaysShort()
    expect(week).toHaveLength(7)
    expect(week[0]).toMatchObject({ dayIndex, date, today: false })
    expect(week[position]).toEqual({
      name,
      dayIndex: 4,
      date: '2025-07-31',
      today: true,
      timestamp: new Date(2025, 6, 31).getTime(),
    })
    expect(DateUtils.getWeekday()).toBe(position)
  },
)
