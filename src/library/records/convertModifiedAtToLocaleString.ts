/*
 * Formats a time with the full month name and a 24-hour clock; a missing time goes to `formatDate`
 * unchanged.
 */
import { formatDate } from '@/core/utilities/formatDate'

export const convertModifiedAtToLocaleString = (time?: number): string =>
  formatDate(time, 'D MMMM YYYY HH:mm')
