import { VisibilityStatuses, type VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'
import { CollectionRecord } from '@/library/records/CollectionRecord'
import type { PublicationAccessStatusItem } from '@/library/records/PublicationAccessStatusItem'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

const { AVAILABLE, NOT_AVAILABLE, NOT_IN_COLLECTION } = VisibilityStatuses

/**
 * Lists `publication` and the other publications that receive the new access status with it. For a collection, these
 * are its books, except those with the status "NotInCollection". For a book in a collection, it is the collection,
 * unless the new status is "NotAvailable" or the collection has another available book.
 */
export function listAccessStatusChanges(
  publication: PublicationRecord,
  status: VisibilityStatus,
  collection: PublicationRecord | null,
): PublicationAccessStatusItem[] {
  const changedPublications = [publication]
  if (publication instanceof CollectionRecord) {
    changedPublications.push(
      ...publication.items.filter(({ accessStatus }) => accessStatus !== NOT_IN_COLLECTION),
    )
  }
  if (collection instanceof CollectionRecord && status !== NOT_AVAILABLE) {
    const others = collection.items.filter(({ id }) => id !== publication.id)
    const isItem = others.length < collection.items.length
    const isOtherAvailable = others.some(({ accessStatus }) => accessStatus === AVAILABLE)
    if (isItem && !isOtherAvailable) changedPublications.push(collection)
  }
  return changedPublications.map(({ id, language = '' }) => ({ id, status, language }))
}
