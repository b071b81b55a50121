import dayjs, { type ConfigType } from 'dayjs'

/** Formats a date. Without `language`, the names of days and months are in the language of the application. */
export const formatDate = (date: ConfigType, format: string, language = dayjs.locale()): string =>
  dayjs(date).locale(language).format(format)
