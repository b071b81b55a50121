import type { Dayjs } from 'dayjs'
import english from 'dayjs/locale/en'
import { DateUtils } from '@/core/utilities/DateUtils'

const DAY = 86_400_000
const LONGEST_SPAN_IN_DAYS = 31

/** Locales of their own, which are never the current one: the usual words stay as they are elsewhere. */
const narrow: ILocale = {
  ...english,
  name: 'en-recent-narrow',
  relativeTime: {
    future: '',
    past: '',
    s: '1 Min',
    m: '%d Min',
    mm: '%d Mins',
    h: '1 H',
    hh: '%d H',
    d: '1 D',
    dd: '%d D',
    M: '1 M',
    MM: '%d M',
    y: '1 Y',
    yy: '%d Y',
  },
}
const wide: ILocale = {
  ...english,
  name: 'en-recent-wide',
  relativeTime: {
    future: 'in %s',
    past: '%s ago',
    s: 'less a min. ago',
    m: 'about a min. ago',
    mm: '%d min ago',
    h: 'an hour ago',
    hh: '%d hours ago',
    d: 'a day ago',
    dd: '%d days ago',
    M: 'a month ago',
    MM: '%d months ago',
    y: 'about a year ago',
    yy: '%d years ago',
  },
}

/** How long ago something was opened, or the day when that is long ago. */
export function formatRecentTime(time: Dayjs, isNarrow: boolean): string {
  const now = DateUtils.get()
  const days = Math.round(Math.abs(now.diff(time)) / DAY)
  if (days > LONGEST_SPAN_IN_DAYS) return time.format('MMM DD, YYYY')
  const isEnglish = now.locale() === 'en'
  return (isEnglish ? time.locale(isNarrow ? narrow : wide) : time).from(now, true)
}
