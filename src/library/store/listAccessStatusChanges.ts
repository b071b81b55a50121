import { VisibilityStatuses, type VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import type { PublicationAccessStatusItem } from '@/library/records/PublicationAccessStatusItem'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

const { AVAILABLE, NOT_AVAILABLE, NOT_IN_COLLECTION } = VisibilityStatuses

/**
 * Who shall see a publication concerns its family: the items of a collection follow it, and a collection appears
 * with its first visible item. It never goes with one.
 */
export function listAccessStatusChanges(
  publication: PublicationRecord,
  status: VisibilityStatus,
  collection: PublicationRecord | null,
): PublicationAccessStatusItem[] {
  const family = [publication]
  if (publication instanceof CollectionRecord) {
    family.push(...publication.items.filter(({ accessStatus }) => accessStatus !== NOT_IN_COLLECTION))
  }
  if (collection instanceof CollectionRecord && status !== NOT_AVAILABLE) {
    const others = collection.items.filter(({ id }) => id !== publication.id)
    const isListed = others.length < collection.items.length
    const isShown = others.some(({ accessStatus }) => accessStatus === AVAILABLE)
    if (isListed && !isShown) family.push(collection)
  }
  return family.map(({ id, language = '' }) => ({ id, status, language }))
}
