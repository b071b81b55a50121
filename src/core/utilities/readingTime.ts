const WORDS_PER_MINUTE = 140
const MINUTE = 60_000
const HOUR = 60 * MINUTE

/** In milliseconds, not rounded. */
export const estimateReadingTime = (words: number): number => (words / WORDS_PER_MINUTE) * MINUTE

export const estimateMinutesReadingTime = (words: number): number => Math.floor(words / WORDS_PER_MINUTE)

export const estimateHoursReadingTime = (words: number): number =>
  Math.floor(estimateReadingTime(words) / HOUR)

export const estimateNotRoundedHoursReadingTime = (words: number): number =>
  Number((estimateReadingTime(words) / HOUR).toFixed(2))
