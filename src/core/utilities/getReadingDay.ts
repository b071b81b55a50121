import type { Dayjs } from 'dayjs'

/** Returns the day to which reading at this time belongs. Until 4 a.m. it is the previous day. */
export const getReadingDay = (now: Dayjs): Dayjs => now.subtract(4, 'hour')
