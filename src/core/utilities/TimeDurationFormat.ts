type LabelKind = 'short' | 'long' | ''

const englishLabels: Record<string, string> = {
  'Duration.hours.short': 'h',
  'Duration.minutes.short': 'm',
  'Duration.hours.long': 'hours',
  'Duration.minutes.long': 'minutes',
}

const padToTwoDigits = (value: number): string => String(value).padStart(2, '0')

export const TimeDurationFormat = {
  /**
   * Formats a duration in ms: up to ten minutes as "minutes:seconds", a longer one as "hours:minutes".
   *
   * @param kind adds the name of the unit, such as "h" (short) or "hours" (long)
   * @param onlyHours returns only the number of whole hours, without a unit
   */
  timeDurationFilter(
    duration: number | string | null | undefined,
    translate: (key: string) => string = (key) => englishLabels[key] ?? key,
    kind: LabelKind = '',
    onlyHours = false,
  ): string {
    const getUnitLabel = (unit: 'hours' | 'minutes'): string =>
      kind ? ` ${translate(`Duration.${unit}.${kind}`)}` : ''
    const time = Math.trunc(Number(duration))
    if (!time) return `0:00${getUnitLabel('minutes')}`
    const hours = Math.floor(time / 3_600_000)
    if (onlyHours) return String(hours)
    const minutes = Math.floor(time / 60_000) % 60
    if (time > 600_000) return `${hours}:${padToTwoDigits(minutes)}${getUnitLabel('hours')}`
    return `${minutes}:${padToTwoDigits(Math.floor(time / 1000) % 60)}${getUnitLabel('minutes')}`
  },

  getUtcTime: (): string => new Date().toISOString(),
}
