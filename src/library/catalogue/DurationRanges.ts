const HOUR = 3_600_000

/** The reading times that the filter offers: name, minimum and maximum in ms. The maximum is not included. */
export const DurationRanges = [
  ['one', 0, HOUR],
  ['oneFive', HOUR, 5 * HOUR],
  ['five', 5 * HOUR, Infinity],
] as const
