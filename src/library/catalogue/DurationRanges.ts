const HOUR = 3_600_000

/** Reading times as the filter offers them: from, and up to but not including, in ms. */
export const DurationRanges = [
  ['one', 0, HOUR],
  ['oneFive', HOUR, 5 * HOUR],
  ['five', 5 * HOUR, Infinity],
] as const
