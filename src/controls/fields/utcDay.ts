/** The kit's date picker speaks of midnight on the device; a stored day is midnight in UTC. */
export function toLocalDay(utc: number): Date {
  const day = new Date(utc)
  return new Date(day.getUTCFullYear(), day.getUTCMonth(), day.getUTCDate())
}

export const toUtcDay = (day: Date): number => Date.UTC(day.getFullYear(), day.getMonth(), day.getDate())
