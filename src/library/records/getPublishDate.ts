/*
 * Formats a publication date with a short month name; undefined, an empty string and 0 all give an
 * empty text.
 */
import { formatDate } from '@/core/utilities/formatDate'

export const getPublishDate = (date?: string | number): string =>
  date ? formatDate(date, 'DD MMM YYYY') : ''
