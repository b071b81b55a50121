import type { DocumentPlace } from '@/data/controllers/OfflineHandler'
import { documentPrefixes } from '@/data/documents/documentIds'
import type { StoredDocument } from '@/data/documents/UserDocuments'

/** The classes that the document server lists for the user. */
export const StudyCourse = {
  getStudyCourses: (_data: unknown, { query }: DocumentPlace): Promise<StoredDocument[]> =>
    query.getAllByPrefix(documentPrefixes.course),
}
