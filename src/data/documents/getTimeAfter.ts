/** A time for a change: later than what it changes, also where this device's clock is behind. */
export const getTimeAfter = (previous = 0): number => Math.max(Date.now(), previous + 1)
