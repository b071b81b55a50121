import { groupBy } from 'es-toolkit'
import type { PublicationsData, RawPublication } from '@/library/records/PublicationFields'

/** Publications without a language are listed under "common". */
export const groupByLanguage = (publications: RawPublication[]): PublicationsData =>
  groupBy(publications, (publication) => publication?.language || 'common')
