import { pick, pickBy } from 'es-toolkit'
import type { CompilationDocument } from '@/data/documents/UserDocuments'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

const storedFields = [
  'title',
  'description',
  'items',
  'wordsCount',
  'selectionsCount',
  'slug',
  'audio',
  'createdAt',
  'modifiedAt',
  'default',
  'coverFileName',
  'isShared',
  'authorId',
  'sharingUrl',
] as const

/**
 * Converts a record of the catalogue. The record also says which files are on this device, which must not be saved in
 * the document.
 */
export const toCompilationDocument = (record: PublicationRecord): CompilationDocument =>
  ({
    ...pickBy(pick(record, [...storedFields]), (value) => value !== undefined),
    _id: record.id,
    type: 'Compilation',
    language: 'common',
  }) as unknown as CompilationDocument
