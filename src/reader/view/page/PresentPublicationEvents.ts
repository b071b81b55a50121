import { BookScrollEvents } from '@/reader/publication/BookScrollEvents'
import type { StableText } from '@/reader/publication/ScrollEvent'

/** What the reader view tells the page. */
export const PresentPublicationEvents = {
  STABLE_SCROLL: 'presentPublicationStableScroll',
  POSITION: 'positionPresentPublication',
  UPDATED_BOOK: BookScrollEvents.UPDATED_BOOK,
} as const

type Events = typeof PresentPublicationEvents

export type PresentPublicationEvent =
  | { type: Events['STABLE_SCROLL']; data: StableText }
  /** The publication could not be opened. */
  | { type: Events['POSITION']; data: unknown }
  /** Its downloaded files are newer than what is shown. */
  | { type: Events['UPDATED_BOOK'] }
