import type { Dayjs } from 'dayjs'

/** Who reads past midnight still reads on the evening before: a day of reading begins at four. */
export const getReadingDay = (now: Dayjs): Dayjs => now.subtract(4, 'hour')
