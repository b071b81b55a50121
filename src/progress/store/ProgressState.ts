import type { PublicationProgressSummary } from '@/library/records/PublicationProgressSummary'
import type { ExtraContentFields } from '@/progress/record/ParagraphProgressFields'
import type { ReadingRecord } from '@/progress/record/ReadingRecord'
import type { InTextRangeLocator, RangeLocator } from '@/reader/text/LocatorModel'
import type { TrackingTask } from '@/reader/tracking/TrackingTask'

export interface PublicationReference {
  publicationId: string
  type: string
}

export interface BookReference {
  bookId: string
  type: string
}

/** The record as it was when its place was opened. */
export interface OpenedRecord {
  publicationId: string
  readingArea: string
  revision: string
  modifiedAt: number
  placeAt: number
}

export interface ProgressState {
  /** By publication id. The record is changed in place; who reads it sees it when its holder is exchanged. */
  progressData: Record<string, { record: ReadingRecord }>
  /** By paragraph id, while the reader is open. */
  readParagraphRanges: Record<string, InTextRangeLocator[]>
  /** The first one is the current one. */
  trackingTasks: TrackingTask[]
  /** By publication id; null until it was loaded. */
  progressSummary: Record<string, PublicationProgressSummary> | null
  /** By publication id. */
  extraContentFields: Record<string, ExtraContentFields>
  readingArea: RangeLocator | null
  /** Where a jump came from. */
  returnReadingArea: RangeLocator | null
  /** Where its first line stood, from below the notch, which a turned phone has elsewhere. */
  returnTop: number | undefined
  /** By the ids of suggested books. */
  suggestionsProgressData: Record<string, { readWords: number }>
  metaBlockInViewPort: boolean
  /** From the opening at the last reading position until it is known whether there is a newer one; then null. */
  openedRecord?: OpenedRecord | null
}

export const createProgressState = (): ProgressState => ({
  progressData: {},
  readParagraphRanges: {},
  trackingTasks: [],
  progressSummary: null,
  extraContentFields: {},
  readingArea: null,
  returnReadingArea: null,
  returnTop: undefined,
  suggestionsProgressData: {},
  metaBlockInViewPort: true,
  openedRecord: undefined,
})
