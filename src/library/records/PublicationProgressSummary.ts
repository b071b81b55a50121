import type { LibraryProgressEntry } from '@/data/documents/UserDocuments'

/** As stored, with the days on which the publication was read. */
export type StoredProgressSummary = Partial<LibraryProgressEntry> & { readingDaysAmount?: number }

/** How far the user is in a publication. */
export interface PublicationProgressSummary {
  /** At most 100. */
  readPercent: number
  completed: boolean
  totalWords: number
  readWords: number
  startAt: number
  /** Of completed publications only, as the next. */
  endAt: number | null
  readingDaysAmount: number | null
}

/** Without an entry nothing was read yet. */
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
