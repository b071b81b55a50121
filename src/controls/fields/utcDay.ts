/**
 * Converts a stored day, which is midnight in UTC, for Vuetify's date picker. It expects midnight in the device's time
 * zone.
 */
export function toLocalMidnight(utc: number): Date {
  const day = new Date(utc)
  return new Date(day.getUTCFullYear(), day.getUTCMonth(), day.getUTCDate())
}

/** Converts a day of Vuetify's date picker back to midnight in UTC. */
export const toUtcDay = (day: Date): number => Date.UTC(day.getFullYear(), day.getMonth(), day.getDate())
