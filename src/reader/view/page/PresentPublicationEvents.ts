import type { StableEventData } from '@/reader/publication/events/ScrollEvent'

/** What the reader view tells the page. */
export const PresentPublicationEvents = {
  STABLE_SCROLL: 'presentPublicationStableScroll',
  POSITION: 'positionPresentPublication',
} as const

type Events = typeof PresentPublicationEvents

export type PresentPublicationEvent =
  | { type: Events['STABLE_SCROLL']; data: StableEventData }
  /** The publication could not be opened. */
  | { type: Events['POSITION']; data: unknown }
