import type { StableEventData } from '@/reader/publication/events/ScrollEvent'

/** Events that `PresentPublication` emits to its page. */
export const PresentPublicationEvents = {
  STABLE_SCROLL: 'presentPublicationStableScroll',
  OPEN_ERROR: 'positionPresentPublication',
} as const

type Events = typeof PresentPublicationEvents

export type PresentPublicationEvent =
  | { type: Events['STABLE_SCROLL']; data: StableEventData }
  /** The publication could not be opened. */
  | { type: Events['OPEN_ERROR']; data: unknown }
