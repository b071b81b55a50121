import { isUnsafeName } from '@/core/utilities/isUnsafeName'
import type { PublicationFields } from '@/library/records/PublicationFields'

const textFields = ['name', 'author', 'category', 'slug', 'language'] as const

/** Returns whether a record can be shown: it has a safe id, and its text fields contain strings or nothing. */
export const isValidRecord = (record: PublicationFields): boolean =>
  Boolean(record.id) &&
  !isUnsafeName(record.id) &&
  textFields.every((field) => typeof (record[field] ?? '') === 'string')
