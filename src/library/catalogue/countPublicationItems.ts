import type { PublicationFields } from '@/library/records/PublicationFields'

/** Counts the different books among the publications, including those in collections if `shouldCountItems` is true. */
export function countPublicationItems(
  publications: readonly Pick<PublicationFields, 'id' | 'type' | 'items'>[],
  shouldCountItems = true,
): number {
  const ids = publications.flatMap(({ id, type, items }) => {
    if (type === 'Book' || type === 'SuggestedBook') return id
    const hasItemsToCount = type === 'Collection' && shouldCountItems
    return hasItemsToCount ? ((items ?? []) as { id: string }[]).map((item) => item.id) : []
  })
  return new Set(ids).size
}
