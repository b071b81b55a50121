import type { PublicationRecord } from '@/library/records/PublicationRecord'

export const PublicationPickerEvents = {
  ADD_PUBLICATION: 'addPublication',
  ADD_SECTION: 'addSection',
} as const

export type PublicationPickerEvent =
  | { type: typeof PublicationPickerEvents.ADD_PUBLICATION; data: { publication: PublicationRecord } }
  | { type: typeof PublicationPickerEvents.ADD_SECTION }
