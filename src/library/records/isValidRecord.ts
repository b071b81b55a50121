import { isUnsafeName } from '@/core/utilities/isUnsafeName'
import type { PublicationFields } from '@/library/records/PublicationFields'

const texts = ['name', 'author', 'category', 'slug', 'language'] as const

/** Whether the screens can work with a record: it has an id, and its texts are none of another type. */
export const isValidRecord = (record: PublicationFields): boolean =>
  Boolean(record.id) &&
  !isUnsafeName(record.id) &&
  texts.every((field) => typeof (record[field] ?? '') === 'string')
