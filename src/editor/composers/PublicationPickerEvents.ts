import type { PublicationRecord } from '@/library/records/PublicationRecord'

/** The types of the events that report what an editor adds to the list that they compose. */
export const PublicationPickerEvents = {
  ADD_PUBLICATION: 'addPublication',
  ADD_SECTION: 'addSection',
} as const

export type PublicationPickerEvent =
  | { type: typeof PublicationPickerEvents.ADD_PUBLICATION; data: { publication: PublicationRecord } }
  | { type: typeof PublicationPickerEvents.ADD_SECTION }
