import { mapValues } from 'es-toolkit'
import { AppConstants } from '@/core/constants/AppConstants'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { changeDocument } from '@/data/documents/changeDocument'
import { documentIds } from '@/data/documents/documentIds'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { loadDocument } from '@/data/documents/loadDocument'
import type { LibraryProgressDocument, LibraryProgressEntry } from '@/data/documents/UserDocuments'

export type LibraryProgressRecord = Pick<
  LibraryProgressDocument,
  'userId' | 'createdAt' | 'progressSummary' | 'type'
>

export interface PublicationProgress {
  readPercent: number
  totalWordsPerBook: number
  readWords: number
  isReset?: boolean
}

const isCompleted = (readPercent: number): boolean => readPercent >= AppConstants.COMPLETED_PERCENT_BORDER

/** Corrects invalid values of a stored entry, such as a percentage above 100. */
function normalizeEntry(entry: LibraryProgressEntry): LibraryProgressEntry {
  const { readPercent, totalWordsPerBook, readWords, startAt = Date.now(), endAt, resetAt } = entry
  const completed = entry.completed || isCompleted(readPercent)
  return {
    readPercent: Math.min(readPercent, 100),
    completed,
    totalWordsPerBook,
    readWords,
    startAt,
    endAt: completed ? endAt : null,
    ...(resetAt && { resetAt }),
  }
}

const toProgressRecord = (userId: string, stored?: LibraryProgressDocument): LibraryProgressRecord => ({
  userId: stored?.userId ?? userId,
  createdAt: stored?.createdAt ?? Date.now(),
  progressSummary: mapValues(stored?.progressSummary ?? {}, normalizeEntry),
  type: 'libraryProgress',
})

/** Returns the entry with the new progress. Once a publication was completed, it stays completed. */
function createUpdatedEntry(
  entry: LibraryProgressEntry | undefined,
  { readPercent, totalWordsPerBook, readWords, isReset }: PublicationProgress,
): LibraryProgressEntry {
  const completed = entry?.completed || isCompleted(readPercent)
  const resetAt = isReset ? getTimeAfter(entry?.resetAt) : entry?.resetAt
  return {
    readPercent: Math.min(readPercent, 100),
    completed,
    totalWordsPerBook,
    readWords,
    startAt: entry?.startAt ?? Date.now(),
    endAt: completed ? getTimeAfter(entry?.endAt ?? undefined) : null,
    ...(resetAt && { resetAt }),
  }
}

/** How much of each publication the user has read. */
export const LibraryProgressDao = {
  async getLibraryProgress(userRW: AgentDatabase, userId: string): Promise<LibraryProgressRecord> {
    return toProgressRecord(userId, await loadDocument(userRW, documentIds.libraryProgress(userId)))
  },

  async updatePublicationProgress(
    userRW: AgentDatabase,
    userId: string,
    publicationId: string,
    progress: PublicationProgress,
  ): Promise<LibraryProgressRecord> {
    const id = documentIds.libraryProgress(userId)
    const written = await changeDocument<LibraryProgressDocument>(userRW, id, (stored) => {
      const { progressSummary, ...record } = toProgressRecord(userId, stored)
      const entry = createUpdatedEntry(progressSummary[publicationId], progress)
      return { ...record, progressSummary: { ...progressSummary, [publicationId]: entry } }
    })
    return toProgressRecord(userId, written)
  },
}
