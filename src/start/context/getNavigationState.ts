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
const genrePages: unknown[] = [RouteNames.GENRE_PAGE, RouteNames.GENRE_PAGE_FAQ, ...authorPages]
const bookPages: unknown[] = [RouteNames.PRESENT_PUBLICATION, RouteNames.COLLECTION, ...authorPages]

/** Where the back buttons lead after a navigation; what is not named stays as it was. */
export function getNavigationState(
  { name, query, params }: RouteLocationNormalized,
  to: RouteLocationNormalized,
): Partial<NavigationState> {
  const left: VisitedRoute = { name, query, params }
  const isBook = name === RouteNames.PRESENT_PUBLICATION || 'staticRedirectFromAbout' in to.params
  return {
    nextRoute: String(to.name ?? ''),
    previousRoute: name ? left : null,
    ...(!isBook && { previousNotBookRoute: left }),
    ...(!authorPages.includes(name) && { previousNotAuthorRoute: left }),
    ...(!genrePages.includes(name) && { previousNotGenreRoute: left }),
    ...(!bookPages.includes(name) && { previousNotBookAndNotCollectionRoute: left }),
  }
}
