import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import type { ReadStore } from '@/core/store'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

/** Determines the class "two-text-rows" of a card, which has no styles at present. */
export function hasTwoTextRows(
  { getters }: ReadStore,
  { type, bookCategory, difficulty }: PublicationRecord,
): boolean {
  // The setting for the progress also applies to the level.
  const isLevelShown = getters['ContextStore/showPublicationProgress'] && type !== PublicationTypes.COLLECTION
  return Boolean(bookCategory || (isLevelShown && difficulty))
}
