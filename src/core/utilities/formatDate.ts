import dayjs, { type ConfigType } from 'dayjs'
import { dateLocale } from '@/core/utilities/dateLocale'

/** Formats a date. Without `language`, the names of days and months are in the language of the application. */
export const formatDate = (date: ConfigType, format: string, language = dateLocale.get()): string =>
  dayjs(date).locale(language).format(format)
