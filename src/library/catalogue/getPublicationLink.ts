import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { PublicationFields } from '@/library/records/PublicationFields'

type PublicationRoute =
  | { name: typeof RouteNames.COLLECTION; params: { id: string } }
  | { name: typeof RouteNames.PRESENT_PUBLICATION; params: { slug: string } }

/** Returns the route of the page that opens when the user clicks the publication. */
export function getPublicationLink({
  id,
  slug,
  type,
}: Pick<PublicationFields, 'id' | 'slug' | 'type'>): PublicationRoute {
  const identifier = slug || id
  return type === 'Collection'
    ? { name: RouteNames.COLLECTION, params: { id: identifier } }
    : { name: RouteNames.PRESENT_PUBLICATION, params: { slug: identifier } }
}
