import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { getAuthorSlug } from '@/library/catalogue/getAuthorSlug'
import type { PublicationFields } from '@/library/records/PublicationFields'

interface AuthorRoute {
  name: typeof RouteNames.AUTHOR_PAGE
  params: { authorSlug: string; author: string }
}

/** Returns the route to the page of each author, or null if the publication has no author. */
export function getAuthorsRoutesParams(
  publication?: Pick<PublicationFields, 'author' | 'authorList'> | null,
): AuthorRoute[] | null {
  const { author, authorList } = publication ?? {}
  if (!author) return null
  return (authorList?.length ? authorList : [{ name: author }]).map((entry) => ({
    name: RouteNames.AUTHOR_PAGE,
    params: { authorSlug: getAuthorSlug(entry), author: entry.name || author },
  }))
}
