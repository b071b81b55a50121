import type { StoredDocument } from '@/core/StoredDocument'
import type { DocumentContext } from '@/data/controllers/OfflineHandler'
import { documentPrefixes } from '@/data/documents/documentIds'

/** The user's study classes that were last loaded from the document server. Nothing requests them at present. */
export const StudyCourse = {
  getStudyCourses: (_data: unknown, { query }: DocumentContext): Promise<StoredDocument[]> =>
    query.getAllByPrefix(documentPrefixes.course),
}
