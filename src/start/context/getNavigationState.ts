import type { RouteLocationNormalized } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { ContextState, VisitedRoute } from '@/start/context/ContextState'

type NavigationState = Pick<
  ContextState,
  | 'nextRoute'
  | 'previousRoute'
  | 'previousNotBookRoute'
  | 'previousNotAuthorRoute'
  | 'previousNotGenreRoute'
  | 'previousNotBookAndNotCollectionRoute'
>

const authorPages: unknown[] = [
  RouteNames.AUTHOR_PAGE,
  RouteNames.AUTHOR_PAGE_BIO,
  RouteNames.AUTHOR_PAGE_FAQ,
]
const genreAndAuthorPages: unknown[] = [RouteNames.GENRE_PAGE, RouteNames.GENRE_PAGE_FAQ, ...authorPages]
const bookCollectionAndAuthorPages: unknown[] = [
  RouteNames.PRESENT_PUBLICATION,
  RouteNames.COLLECTION,
  ...authorPages,
]

/**
 * Returns what changes in `ContextStore` after a navigation: the name of the new route, and the routes to which the
 * Back buttons of the pages lead. Fields that are missing in the result keep their value.
 */
export function getNavigationState(
  { name, query, params }: RouteLocationNormalized,
  to: RouteLocationNormalized,
): Partial<NavigationState> {
  const leftRoute: VisitedRoute = { name, query, params }
  // If a link from the website opens a book, the page that is left does not count as the last one outside the reader.
  const isBookOrLinkRedirect =
    name === RouteNames.PRESENT_PUBLICATION || 'staticRedirectFromAbout' in to.params
  return {
    nextRoute: String(to.name ?? ''),
    previousRoute: name ? leftRoute : null,
    ...(!isBookOrLinkRedirect && { previousNotBookRoute: leftRoute }),
    ...(!authorPages.includes(name) && { previousNotAuthorRoute: leftRoute }),
    ...(!genreAndAuthorPages.includes(name) && { previousNotGenreRoute: leftRoute }),
    ...(!bookCollectionAndAuthorPages.includes(name) && { previousNotBookAndNotCollectionRoute: leftRoute }),
  }
}
