/** A day is stored as midnight in UTC, but Vuetify's date picker expects midnight in the device's time zone. */
export function toLocalDay(utc: number): Date {
  const day = new Date(utc)
  return new Date(day.getUTCFullYear(), day.getUTCMonth(), day.getUTCDate())
}

export const toUtcDay = (day: Date): number => Date.UTC(day.getFullYear(), day.getMonth(), day.getDate())
