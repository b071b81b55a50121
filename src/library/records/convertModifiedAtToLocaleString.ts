import { DateUtils } from '@/core/utilities/DateUtils'

export const convertModifiedAtToLocaleString = (time?: number): string =>
  DateUtils.get(time).format('D MMMM YYYY HH:mm')
