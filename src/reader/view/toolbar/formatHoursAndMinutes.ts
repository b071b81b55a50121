const MINUTE = 60_000

/** As "H:mm"; the hours of more than a day count on. */
export function formatHoursAndMinutes(time: number): string {
  const minutes = Math.floor(time / MINUTE)
  return `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`
}
