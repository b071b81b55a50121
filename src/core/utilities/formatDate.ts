import dayjs, { type ConfigType } from 'dayjs'

/** In the language of all dates, unless another one is given. */
export const formatDate = (date: ConfigType, format: string, language = dayjs.locale()): string =>
  dayjs(date).locale(language).format(format)
