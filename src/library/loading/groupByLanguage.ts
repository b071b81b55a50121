import { groupBy } from 'es-toolkit'
import type { PublicationsData, RawPublication } from '@/library/records/PublicationFields'

/** Returns a list of publications for each language. Those without a language are in the list "common". */
export const groupByLanguage = (publications: RawPublication[]): PublicationsData =>
  groupBy(publications, (publication) => publication?.language || 'common')
