import { localize } from '@/i18n/LocalizationService'

const toTwoDigits = (value: number): string => String(Math.floor(value)).padStart(2, '0')

/** Formats 7.25 minutes as "7:15". */
export const formatMinutesAndSeconds = (minutes: number): string =>
  `${Math.floor(minutes)}:${toTwoDigits((minutes % 1) * 60)}`

/** Formats 1500 minutes as "25:00", without days. */
export const formatHoursAndMinutes = (minutes: number): string =>
  `${Math.floor(minutes / 60)}:${toTwoDigits(minutes % 60)}`

/** Formats 1500 minutes as "25h 0m", in the interface language. */
export const humanizeDuration = (minutes?: number | null): string =>
  localize('MyActivity.read.time', {
    hours: Math.floor((minutes ?? 0) / 60),
    minutes: Math.floor((minutes ?? 0) % 60),
  })
