import type { AgentDatabase, DocumentRow, WriteResult } from '@/data/agent/AgentDatabase'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds } from '@/data/documents/documentIds'
import { getPositionTime } from '@/data/documents/getPositionTime'
import { mergeDocuments } from '@/data/documents/mergeDocuments'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { loadDocument } from '@/data/documents/loadDocument'
import { getStoredList } from '@/data/documents/getStoredList'
import { toWriteResult } from '@/data/documents/toWriteResult'
import type { BookProgressDocument } from '@/data/documents/UserDocuments'

/**
 * The progress that a client saves. `_rev` is the revision that it has loaded, or an empty string if there was none. If
 * the stored revision is a different one, both are merged. Without `_rev`, the stored progress is always replaced.
 */
export type BookProgress = Omit<BookProgressDocument, '_id' | 'type' | 'modifiedAt'>

/** Whether the client has loaded the stored revision, so that its progress can replace it. */
function isBasedOnStoredRevision(stored: BookProgressDocument | undefined, { _rev }: BookProgress): boolean {
  return _rev === undefined || _rev === (stored?._rev ?? '')
}

/** What the user has read and heard of each book, and their position. */
export const UserProgressDao = {
  getBookProgress: (
    userRW: AgentDatabase,
    publicationId: string,
  ): Promise<BookProgressDocument | undefined> =>
    loadDocument(userRW, documentIds.bookProgress(publicationId)),

  updateBookProgress: (
    userRW: AgentDatabase,
    publicationId: string,
    progress: BookProgress,
  ): Promise<BookProgressDocument> =>
    changeDocument<BookProgressDocument>(userRW, documentIds.bookProgress(publicationId), (stored) => {
      const changed: BookProgressDocument = {
        _id: documentIds.bookProgress(publicationId),
        readingCurrentLocator: progress.readingCurrentLocator,
        audioCurrentLocator: progress.audioCurrentLocator,
        type: 'bookprogress',
        ranges: progress.ranges,
        readingArea: progress.readingArea,
        placeAt: progress.placeAt,
        studyItemWordsCountByDates: progress.studyItemWordsCountByDates,
        modifiedAt: getTimeAfter(stored?.modifiedAt),
      }
      return !stored || isBasedOnStoredRevision(stored, progress) ? changed : mergeDocuments(stored, changed)
    }),

  /** Marks the ranges as ignored instead of deleting them, because they still count for the daily goals. */
  async resetBookProgress(userRW: AgentDatabase, publicationId: string): Promise<WriteResult | undefined> {
    const id = documentIds.bookProgress(publicationId)
    const written = await changeDocument<BookProgressDocument>(userRW, id, (stored) => {
      if (!stored) return undefined
      const modifiedAt = getTimeAfter(stored.modifiedAt)
      return {
        ranges: getStoredList(stored, stored.ranges).map((range) => ({ ...range, ignore: true })),
        audioCurrentLocator: '',
        readingCurrentLocator: '',
        placeAt: getTimeAfter(getPositionTime(stored)),
        modifiedAt,
      }
    })
    return written && toWriteResult(written)
  },

  /**
   * Returns one row for each book. It has no `id` if the book was never read, and no `doc` if its progress was deleted.
   */
  async getProgressForBookIds(
    userRW: AgentDatabase,
    bookIds: readonly string[],
  ): Promise<DocumentRow<BookProgressDocument>[]> {
    const keys = bookIds.map((id) => documentIds.bookProgress(id))
    return (await userRW.allDocs<BookProgressDocument>({ keys, include_docs: true })).rows
  },
}
