/*
 * Keeps one document for each user with the reading progress of their publications, keyed by
 * publication id. Reading and saving use the same conversion, so returned entries are normalized
 * and a missing document gives an empty summary. A save builds its entry from the stored one, puts
 * it back among the others, and returns the record as written.
 */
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

/** Limits the percentage to 100. Once a publication was completed, it stays completed, even if the percentage falls. */
function normalizeEntry(entry: LibraryProgressEntry): LibraryProgressEntry {
  const { readPercent, totalWordsPerBook, readWords, startAt = Date.now(), endAt, resetAt } = entry
  // Compares the percentage before it is capped below. If `completed` is already true and the new
  // percentage is 10, the entry stays completed and keeps its `endAt`.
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

/**
 * `isReset` itself is not stored. It gives the entry a new `resetAt`, while an ordinary save
 * carries the old one over. `startAt` is taken from the stored entry, so later saves do not move
 * it.
 */
const createUpdatedEntry = (
  entry: LibraryProgressEntry | undefined,
  { isReset, ...progress }: PublicationProgress,
): LibraryProgressEntry =>
  normalizeEntry({
    ...progress,
    completed: entry?.completed ?? false,
    startAt: entry?.startAt ?? Date.now(),
    // `normalizeEntry` removes this time unless the publication is completed.
    endAt: getTimeAfter(entry?.endAt ?? undefined),
    resetAt: isReset ? getTimeAfter(entry?.resetAt) : entry?.resetAt,
  })

/** How much of each publication the user has read. */
export const LibraryProgressDao = {
  // Writes nothing. Without a stored document, `createdAt` is the current time of each call.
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
      // The spread keeps the entries of the other publications, since the callback returns the
      // complete summary.
      return { ...record, progressSummary: { ...progressSummary, [publicationId]: entry } }
    })
    return toProgressRecord(userId, written)
  },
}
