import { expect, test } from 'vitest'
import { countReadingDays, getEndDate } from '@/materials/courses/planReading'
import { WeekDays, type WeekDay } from '@/materials/courses/WeekDays'

const everyDay = Object.values(WeekDays)
const monday = Date.UTC(2025, 2, 3)
const day = 86_400_000

test.each<[string, WeekDay[], number, number]>([
  ['all seven days', everyDay, 20_520_000, 12],
  ['the days of work', everyDay.slice(0, 5), 20_520_000, 16],
  ['a first day without reading', ['Tuesday'], 1_800_000, 2],
  ['no day at all', [], 1_800_000, 1000],
  ['nothing to read', everyDay, 0, 0],
  ['a book of unknown length', everyDay, NaN, 0],
])('half an hour a day on %s', (_name, weekDays, readingTime, days) => {
  const readingDays = countReadingDays(readingTime, 1_800_000)
  expect((getEndDate({ firstDay: monday, weekDays, readingDays }) - monday) / day).toBe(days)
})
