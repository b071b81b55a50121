import type { RouteLocationNormalized, RouteLocationRaw, Router } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import type { AppStore } from '@/core/store'
import { PwaService } from '@/platform/PwaService'
import { isLinkRedirect } from '@/reader/opening/readerNavigation'
import { hasRequiredRole } from '@/start/middleware/hasRequiredRole'

const CACHE_DELAY = 2000

let cacheTimer: ReturnType<typeof setTimeout> | undefined

/** Only a page that somebody stays on is worth keeping. */
function cachePageLater(route: RouteLocationNormalized, store: AppStore): void {
  clearTimeout(cacheTimer)
  cacheTimer = setTimeout(() => PwaService.cachePage({ route, store }), CACHE_DELAY)
}

/** The mark is no part of the address, so the router does not pass it on. */
const withLinkMark = (to: RouteLocationNormalized): RouteLocationNormalized =>
  to.name === RouteNames.PRESENT_PUBLICATION && isLinkRedirect()
    ? { ...to, params: { ...to.params, staticRedirectFromAbout: 'true' } }
    : to

/** Notes where the application goes, unless it has to go elsewhere. */
export function enterRouteOrRedirect(
  router: Router,
  store: AppStore,
  to: RouteLocationNormalized,
  from: RouteLocationNormalized,
): RouteLocationRaw | undefined {
  const { getters } = store
  const name = String(to.name ?? '')
  const isKnown = to.matched.length > 0
  const defaultRoute = getters['ContextStore/getDefaultRoute']
  if (!hasRequiredRole(store, to)) return { name: defaultRoute }
  store.commit('ContextStore/setAppState', { to: withLinkMark(to), from })
  if (!isKnown) return { name: defaultRoute }
  const hasSession = getters['UserStore/isGuestUser'] || getters['UserStore/isAuthenticated']
  if (!hasSession && !getters['ContextStore/isAllowedPage'](name)) {
    return { name: defaultRoute, query: CookieQueryParamsService.getAllParams(router) }
  }
  if (to.name !== from.name) cachePageLater(to, store)
  return undefined
}
