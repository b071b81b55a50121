import type { Dayjs } from 'dayjs'
import english from 'dayjs/locale/en'
import { DateUtils } from '@/core/utilities/DateUtils'

const DAY_MS = 86_400_000
const MAX_RELATIVE_DAYS = 31

/**
 * Short texts for narrow screens. This locale and `wideLocale` are only used in this file, so that relative times on
 * other pages keep their usual texts.
 */
const narrowLocale: ILocale = {
  ...english,
  name: 'en-recent-narrow',
  relativeTime: {
    s: '1 Min',
    // Without "%d", because Day.js would replace it with the number of seconds here.
    m: '1 Min',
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
const wideLocale: ILocale = {
  ...english,
  name: 'en-recent-wide',
  relativeTime: {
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

/** Formats a time as "5 min ago" or, after a month, as a date. */
export function formatRecentTime(time: Dayjs, isNarrow: boolean): string {
  const now = DateUtils.get()
  const days = Math.round(Math.abs(now.diff(time)) / DAY_MS)
  if (days > MAX_RELATIVE_DAYS) return time.format('MMM DD, YYYY')
  // Other languages have no short texts.
  const localizedTime = now.locale() === 'en' ? time.locale(isNarrow ? narrowLocale : wideLocale) : time
  // With `true`, Day.js adds no "ago". The English texts above contain it where it is needed.
  return localizedTime.from(now, true)
}
