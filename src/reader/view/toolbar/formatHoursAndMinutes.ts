const MINUTE_MS = 60_000

/** Formats a duration as "H:mm". There can be more than 24 hours. */
export function formatHoursAndMinutes(durationMs: number): string {
  const minutes = Math.floor(durationMs / MINUTE_MS)
  return `${Math.floor(minutes / 60)}:${String(minutes % 60).padStart(2, '0')}`
}
