import { expect, test } from 'vitest'
import { countReadingDays, getEndDate } from '@/materials/courses/planReading'
import { WeekDays, type WeekDay } from '@/materials/courses/WeekDays'

const everyDay = Object.values(WeekDays)
const monday = Date.UTC(2025, 2, 3)
const dayMs = 86_400_000
const halfHourMs = 1_800_000
const bookMs = 5.7 * 2 * halfHourMs

test.each<[string, number, WeekDay[], number]>([
  ['a book of 5.7 hours that is read every day', 12, everyDay, bookMs],
  ['a book of 5.7 hours that is read from Monday to Friday', 16, everyDay.slice(0, 5), bookMs],
  ['a plan that begins on a day without reading', 2, ['Tuesday'], halfHourMs],
  ['a plan without reading days', 1000, [], halfHourMs],
  ['an empty book', 0, everyDay, 0],
  ['a book of unknown length', 0, everyDay, NaN],
])('with half an hour of reading a day, %s ends after %i days', (_title, days, weekDays, readingTime) => {
  const readingDays = countReadingDays(readingTime, halfHourMs)
  expect((getEndDate({ firstDay: monday, weekDays, readingDays }) - monday) / dayMs).toBe(days)
})
