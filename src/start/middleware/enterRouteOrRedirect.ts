import type { RouteLocationNormalized, RouteLocationRaw, Router } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import type { AppStore } from '@/core/store'
import { PwaService } from '@/platform/PwaService'
import { isFollowingWebsiteLink } from '@/reader/opening/readerNavigation'
import { hasRequiredRole } from '@/start/middleware/hasRequiredRole'

const CACHE_DELAY_MS = 2000

let cacheTimer: ReturnType<typeof setTimeout> | undefined

/** Caches a page for offline use if the user stays on it. */
function cachePageLater(route: RouteLocationNormalized, store: AppStore): void {
  clearTimeout(cacheTimer)
  cacheTimer = setTimeout(() => PwaService.cachePage({ route, store }), CACHE_DELAY_MS)
}

/** Marks a route that a link from the website has opened. Its URL doesn't show that, so the router can't know it. */
const markLinkRedirect = (to: RouteLocationNormalized): RouteLocationNormalized =>
  to.name === RouteNames.PRESENT_PUBLICATION && isFollowingWebsiteLink()
    ? { ...to, params: { ...to.params, staticRedirectFromAbout: 'true' } }
    : to

/**
 * Stores the route in `ContextStore`. Returns a redirect if the route does not exist, or if the user may not open the
 * page.
 */
export function enterRouteOrRedirect(
  router: Router,
  store: AppStore,
  to: RouteLocationNormalized,
  from: RouteLocationNormalized,
): RouteLocationRaw | undefined {
  const { getters } = store
  const name = String(to.name ?? '')
  const defaultRoute = getters['ContextStore/getDefaultRoute']
  if (!hasRequiredRole(store, to)) return { name: defaultRoute }
  store.commit('ContextStore/setAppState', { to: markLinkRedirect(to), from })
  if (!to.matched.length) return { name: defaultRoute }
  const hasSession = getters['UserStore/isGuestUser'] || getters['UserStore/isAuthenticated']
  if (!hasSession && !getters['ContextStore/isAllowedPage'](name)) {
    return { name: defaultRoute, query: CookieQueryParamsService.getAllParams(router) }
  }
  if (to.name !== from.name) cachePageLater(to, store)
  return undefined
}
