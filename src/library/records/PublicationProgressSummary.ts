import type { LibraryProgressEntry } from '@/data/documents/UserDocuments'

/** The stored progress, with the number of days on which the user has read the publication. */
export type StoredProgressSummary = Partial<LibraryProgressEntry> & { readingDaysAmount?: number }

/** The user's progress in a publication. */
export interface PublicationProgressSummary {
  /** At most 100. */
  readPercent: number
  completed: boolean
  totalWords: number
  readWords: number
  /** In ms since the epoch. */
  startAt: number
  /** In ms since the epoch. Null until the publication is completed. */
  endAt: number | null
  /** Null until the publication is completed. */
  readingDaysAmount: number | null
}

/** Without a stored entry, it returns the summary of a publication that the user has not read yet. */
export function createProgressSummary(entry: StoredProgressSummary = {}): PublicationProgressSummary {
  const { readPercent = 0, completed = false, totalWordsPerBook = 0, readWords = 0 } = entry
  return {
    readPercent: Math.min(readPercent, 100),
    completed,
    totalWords: totalWordsPerBook,
    readWords,
    startAt: entry.startAt ?? Date.now(),
    endAt: completed ? (entry.endAt ?? null) : null,
    readingDaysAmount: completed ? (entry.readingDaysAmount ?? 0) : null,
  }
}
