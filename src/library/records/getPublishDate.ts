import { DateUtils } from '@/core/utilities/DateUtils'

export const getPublishDate = (date?: string | number): string =>
  date ? DateUtils.get(date).format('DD MMM YYYY') : ''
