import type { PublicationFields } from '@/library/records/PublicationFields'

/** The different books among publications; a collection stands for its items or for nothing. */
export function countPublicationItems(
  publications: readonly Pick<PublicationFields, 'id' | 'type' | 'items'>[],
  areItemsCounted = true,
): number {
  const ids = publications.flatMap(({ id, type, items }) => {
    if (type === 'Book' || type === 'SuggestedBook') return id
    const isCounted = type === 'Collection' && areItemsCounted
    return isCounted ? ((items ?? []) as { id: string }[]).map((item) => item.id) : []
  })
  return new Set(ids).size
}
