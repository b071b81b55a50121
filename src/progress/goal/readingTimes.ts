import { localize } from '@/i18n/LocalizationService'

const twoDigits = (value: number): string => String(Math.floor(value)).padStart(2, '0')

/** Minutes as "7:15". */
export const formatMinutes = (minutes: number): string =>
  `${Math.floor(minutes)}:${twoDigits((minutes % 1) * 60)}`

/** Minutes as "25:00"; hours are not days. */
export const formatHours = (minutes: number): string =>
  `${Math.floor(minutes / 60)}:${twoDigits(minutes % 60)}`

/** Minutes as "25h 0m". */
export const humanizeDuration = (minutes?: number | null): string =>
  localize('MyActivity.read.time', {
    hours: Math.floor((minutes ?? 0) / 60),
    minutes: Math.floor((minutes ?? 0) % 60),
  })
