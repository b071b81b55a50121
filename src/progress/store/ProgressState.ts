import type { PublicationProgressSummary } from '@/library/records/PublicationProgressSummary'
import type { ExtraContentFields } from '@/progress/record/ParagraphProgressFields'
import type { ReadingRecord } from '@/progress/record/ReadingRecord'
import type { InTextRangeLocator, RangeLocator } from '@/reader/text/LocatorModel'
import type { TrackingTask } from '@/reader/tracking/TrackingTask'

export interface PublicationReference {
  publicationId: string
  type: string
}

/** The same as `PublicationReference`, for store keys that expect the id as `bookId`. */
export interface BookReference {
  bookId: string
  type: string
}

/** Part of the reading record as it was when the book was opened, for comparison with the position on other devices. */
export interface OpenedRecord {
  publicationId: string
  readingArea: string
  revision: string
  modifiedAt: number
  /** When the user last moved to another position, in ms. */
  placeAt: number
}

export interface ProgressState {
  /**
   * By publication id. Records are not reactive and are changed in place. Mutations then replace the object around the
   * record, so that getters are updated.
   */
  progressData: Record<string, { record: ReadingRecord }>
  /** What was read or heard of each paragraph since the reader was opened, by paragraph id. */
  readParagraphRanges: Record<string, InTextRangeLocator[]>
  /** Tasks for `PositionTracker`; the first one is the current one. */
  trackingTasks: TrackingTask[]
  /** The user's progress by publication id; null until it is loaded. */
  progressSummary: Record<string, PublicationProgressSummary> | null
  /** Chapter and position of each paragraph, by publication id. */
  extraContentFields: Record<string, ExtraContentFields>
  /** The part of the text that is visible. */
  readingArea: RangeLocator | null
  /** The reading area to which the user last scrolled. After a rotation of the screen, the text returns to it. */
  returnReadingArea: RangeLocator | null
  /** Distance of the first line of `returnReadingArea` from the lower edge of the phone's notch, in px. */
  returnTop: number | undefined
  /** Words read in each suggested book since the last assessment, by publication id. */
  suggestionsProgressData: Record<string, { readWords: number }>
  /** Whether the book header is visible. */
  metaBlockInViewPort: boolean
  /**
   * Undefined until a book is opened. Null when `loadReadingPosition` has found out whether another device has a newer
   * position, or when that no longer matters because the user has scrolled.
   */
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
