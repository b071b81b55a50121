import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { computed } from 'vue'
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
  'in the language "%s", getWeekdaysShort starts the week with day %i (0 is Sunday)',
  async (language, firstDayIndex, firstDate, todayName, todayPosition) => {
    await DateUtils.loadLocale(language)
    DateUtils.setLocale(language)
    const week = DateUtils.getWeekdaysShort()
    expect(week).toHaveLength(7)
    expect(week[0]).toMatchObject({ dayIndex: firstDayIndex, date: firstDate, today: false })
    expect(week[todayPosition]).toEqual({
      name: todayName,
      dayIndex: 4,
      date: '2025-07-31',
      today: true,
      timestamp: new Date(2025, 6, 31).getTime(),
    })
    expect(DateUtils.getWeekday()).toBe(todayPosition)
  },
)

test('dates and weekdays on the page change with the language', async () => {
  await DateUtils.loadLocale('de')
  const texts = computed(() => [DateUtils.get().format('dddd'), DateUtils.getWeekdaysShort()[0]?.name])
  expect(texts.value).toEqual(['Thursday', 'Sun'])
  DateUtils.setLocale('de')
  expect(texts.value).toEqual(['Donnerstag', 'Mo.'])
})
