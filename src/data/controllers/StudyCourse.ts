import type { StoredDocument } from '@/core/StoredDocument'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import { documentPrefixes } from '@/data/documents/documentIds'

/** The classes that the document server lists for the user. */
export const StudyCourse = {
  getStudyCourses: (_data: unknown, { query }: DocumentContext): Promise<StoredDocument[]> =>
    query.getAllByPrefix(documentPrefixes.course),
}
