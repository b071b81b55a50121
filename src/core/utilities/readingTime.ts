const WORDS_PER_MINUTE = 140
const MINUTE_IN_MS = 60_000
const HOUR_IN_MS = 60 * MINUTE_IN_MS

/** Returns the time in ms, not rounded. */
export const estimateReadingTime = (words: number): number => (words / WORDS_PER_MINUTE) * MINUTE_IN_MS

/** Returns whole minutes, rounded down. */
export const estimateMinutesReadingTime = (words: number): number => Math.floor(words / WORDS_PER_MINUTE)

/** Returns whole hours, rounded down. */
export const estimateHoursReadingTime = (words: number): number =>
  Math.floor(estimateReadingTime(words) / HOUR_IN_MS)

/** Returns the hours, rounded to two decimals. */
export const estimateNotRoundedHoursReadingTime = (words: number): number =>
  Number((estimateReadingTime(words) / HOUR_IN_MS).toFixed(2))
