import dayjs, { type ConfigType } from 'dayjs'

/** Formats a date in the given language, or in that of `dateLocale`. */
export const formatDate = (date: ConfigType, format: string, language = dayjs.locale()): string =>
  dayjs(date).locale(language).format(format)
