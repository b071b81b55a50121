const HOUR = 3_600_000

/** The reading times that the filter offers. `from` and `to` are in ms, and `to` is not included. */
export const DurationRanges = [
  { id: 'one', from: 0, to: HOUR },
  { id: 'oneFive', from: HOUR, to: 5 * HOUR },
  { id: 'five', from: 5 * HOUR, to: Infinity },
] as const
