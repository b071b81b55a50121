/** What the reader view tells the page, beside the events of the book scroll. */
export const PresentPublicationEvents = {
  STABLE_SCROLL: 'presentPublicationStableScroll',
  STABLE: 'presentPublicationStable',
  POSITION: 'positionPresentPublication',
} as const

export interface PresentPublicationEvent {
  type: string
  data?: unknown
}
