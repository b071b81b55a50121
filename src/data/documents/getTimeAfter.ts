/** Returns the current time, but always later than `previous`: another device may have a clock that is ahead. */
export const getTimeAfter = (previous = 0): number => Math.max(Date.now(), previous + 1)
