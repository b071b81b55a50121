import dayjs, { type ConfigType, type Dayjs } from 'dayjs'
import duration, { type Duration, type DurationUnitsObjectType } from 'dayjs/plugin/duration'
import isToday from 'dayjs/plugin/isToday'
import localeData from 'dayjs/plugin/localeData'
import localizedFormat from 'dayjs/plugin/localizedFormat'
import relativeTime from 'dayjs/plugin/relativeTime'
import updateLocale from 'dayjs/plugin/updateLocale'
import weekday from 'dayjs/plugin/weekday'
import { dateLocale } from '@/core/utilities/dateLocale'

const plugins = [duration, isToday, localeData, localizedFormat, relativeTime, updateLocale, weekday]
plugins.forEach((plugin) => dayjs.extend(plugin))

export interface Weekday {
  name: string
  /** 0 is Sunday. */
  dayIndex: number
  date: string
  today: boolean
  timestamp: number
}

/** Creates a date in the current language. */
const createDate = (date?: ConfigType): Dayjs => dayjs(date).locale(dateLocale.get())

/** Lists the days of the current week. It starts on the first weekday of the current locale. */
function listDaysOfWeek(namesFromSunday: string[]): Weekday[] {
  const today = createDate().startOf('day')
  return namesFromSunday.map((_, position) => {
    const day = today.weekday(position)
    return {
      name: namesFromSunday[day.day()] ?? '',
      dayIndex: day.day(),
      date: day.format('YYYY-MM-DD'),
      today: position === today.weekday(),
      timestamp: day.valueOf(),
    }
  })
}

export const DateUtils = {
  get: createDate,
  getWeekdays: (): Weekday[] => listDaysOfWeek(dayjs.weekdays()),
  getWeekdaysShort: (): Weekday[] => listDaysOfWeek(dayjs.weekdaysShort()),
  getWeekdaysMin: (): Weekday[] => listDaysOfWeek(dayjs.weekdaysMin()),
  /** Returns the position of today in the list that `getWeekdays` returns. */
  getWeekday: (): number => dayjs().weekday(),
  /** Converts a record of units to ms first, so that `{ minutes: 90 }` becomes 1 hour and 30 minutes. */
  getDuration: (time: number | DurationUnitsObjectType): Duration =>
    dayjs.duration(typeof time === 'number' ? time : dayjs.duration(time).asMilliseconds()),
  isToday: (date: ConfigType): boolean => dayjs(date).isToday(),
  loadLocale: dateLocale.load,
  setLocale: dateLocale.set,
  updateLocale(language: string, changes: Partial<ILocale>): void {
    dayjs.updateLocale(language, changes)
  },
}
