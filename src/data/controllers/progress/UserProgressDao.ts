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

/** With the revision that the sender knows of, empty when there was none; without one it replaces what is stored. */
export type BookProgress = Omit<BookProgressDocument, '_id' | 'type' | 'modifiedAt'>

function isKnown(stored: BookProgressDocument | undefined, { _rev }: BookProgress): boolean {
  return _rev === undefined || _rev === (stored?._rev ?? '')
}

/** What the user has read and heard of each book, and where he is. */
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
      return !stored || isKnown(stored, progress) ? changed : mergeDocuments(stored, changed)
    }),

  /** What was read still counts for the days on which it was; it only shows no more. */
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

  /** One row for each book; one that never was read has no `id`, one whose document is gone no `doc`. */
  async getProgressForBookIds(
    userRW: AgentDatabase,
    bookIds: readonly string[],
  ): Promise<DocumentRow<BookProgressDocument>[]> {
    const keys = bookIds.map((id) => documentIds.bookProgress(id))
    return (await userRW.allDocs<BookProgressDocument>({ keys, include_docs: true })).rows
  },
}
