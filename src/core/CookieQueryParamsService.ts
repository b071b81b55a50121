import { isPlainObject, omit } from 'es-toolkit'
import { START_LOCATION, type RouteLocationNormalized, type Router } from 'vue-router'
import { getLogger } from '@/core/logging/Logger'
import { CookieUtils } from '@/core/storage/CookieUtils'
import { decodeUrlText } from '@/core/utilities/decodeUrlText'

export type LinkParameters = Record<string, string>

const COOKIE = 'query_params'

const logger = getLogger('CookieQueryParamsService')
let pendingRoute: RouteLocationNormalized | undefined
/**
 * Parameters that `removeParams` has removed from a route. Its URL still has them until the router has replaced it. If
 * `removeParams` is called again before that, it must not add them to the new URL.
 */
const removedNames = new WeakMap<RouteLocationNormalized, string[]>()

const countQueryParams = (route: RouteLocationNormalized): number => Object.keys(route.query).length

/**
 * Returns the route that is opening if it has more parameters than the current one, or if there is no current one yet.
 * Otherwise returns the current one. While the application starts, only the route that is opening has the parameters of
 * the link.
 */
function getRouteWithMostParams({ currentRoute }: Router): RouteLocationNormalized {
  const current = currentRoute.value
  if (!pendingRoute) return current
  const hasMoreParams = countQueryParams(pendingRoute) > countQueryParams(current)
  return current === START_LOCATION || hasMoreParams ? pendingRoute : current
}

/** Converts each value to text. Of a repeated parameter, only the first value counts. */
const toLinkParameters = (query: RouteLocationNormalized['query']): LinkParameters =>
  Object.fromEntries(Object.entries(query).map(([name, value]) => [name, String([value].flat()[0] ?? '')]))

function readCookie(): LinkParameters {
  try {
    const parameters: unknown = JSON.parse(CookieUtils.getCookie(COOKIE) ?? '{}')
    return isPlainObject(parameters) ? parameters : {}
  } catch (error) {
    // "Ger" is part of the fixed text, by which people find this message in the logs.
    logger.error('Ger error on parse params error:', error)
    return {}
  }
}

function removeFromCookie(names: string[]): void {
  const all = Object.entries(readCookie())
  const rest = all.filter(([name]) => !names.includes(name))
  if (rest.length === all.length) return
  if (rest.length) CookieUtils.setCookie(COOKIE, Object.fromEntries(rest))
  else CookieUtils.deleteCookie(COOKIE)
}

/**
 * Whether a sign-in provider has sent the user back to "#state=…" or "#access_token=…". The router takes this for a
 * path.
 */
const isReturnFromSignIn = ({ path }: RouteLocationNormalized): boolean =>
  /^\/(state=|access_token=)/.test(path)

/** Splits the text before it decodes the values, because a decoded value can contain "&" and "=". */
function parseEncodedParams(text: string): LinkParameters {
  const pairs = [...text.matchAll(/([^&/=]+)=([^&]*)/g)]
  return Object.fromEntries(pairs.map(([, name = '', value = '']) => [name, decodeUrlText(value)]))
}

const getPagePath = (route: RouteLocationNormalized): string => (isReturnFromSignIn(route) ? '/' : route.path)

/** If several sources have the same parameter, the hash is preferred to the query, and both to the cookie. */
function getParamsOfRoute(route: RouteLocationNormalized): LinkParameters {
  const parameters = {
    ...readCookie(),
    ...toLinkParameters(route.query),
    ...(isReturnFromSignIn(route) && parseEncodedParams(route.path)),
    // `route.hash` cannot be used, because the router has already decoded it.
    ...parseEncodedParams(route.fullPath.replace(/^[^#]*#?/, '')),
  }
  return omit(parameters, removedNames.get(route) ?? [])
}

const getAllParams = (router: Router): LinkParameters => getParamsOfRoute(getRouteWithMostParams(router))

/** Until the router has replaced the URL, `getAllParams` still returns its parameters, unlike after `removeParams`. */
function removeAllParams(router: Router): void {
  CookieUtils.deleteCookie(COOKIE)
  void router.replace({ path: getPagePath(getRouteWithMostParams(router)), query: {}, hash: '' })
}

/** All other parameters become the query of the route, even those that were only in the hash or the cookie. */
function removeParams(router: Router, names: string[], isHashCleared = false): void {
  const all = getAllParams(router)
  removeFromCookie(names)
  if (!Object.keys(all).length && !isHashCleared) return
  const route = getRouteWithMostParams(router)
  removedNames.set(route, [...(removedNames.get(route) ?? []), ...names])
  // While another page opens, the URL stays as it is, because replacing it would cancel that navigation.
  if (pendingRoute && pendingRoute.path !== route.path) return
  const query = omit(all, names)
  void router.replace({ path: getPagePath(route), query, hash: isHashCleared ? '' : route.hash })
}

// Unlike `getAllParams`, these two functions prefer the cookie to the URL. At present, this makes no difference,
// because the only caller just checks whether a parameter exists.
const getQueryParamByRouter = (name: string, router: Router): string | undefined =>
  readCookie()[name] || getAllParams(router)[name]

const getQueryParamByRoute = (name: string, { query }: RouteLocationNormalized): string | undefined =>
  readCookie()[name] || toLinkParameters(query)[name]

/** The parameters of a link into the application: from its query, its hash and a cookie that the website has set. */
export const CookieQueryParamsService = {
  /**
   * Remembers the route that is opening, because the start of the application needs its parameters and the router does
   * not reveal it. Call this before any other navigation guard is added.
   */
  trackNavigation(router: Router): void {
    router.beforeEach((to) => {
      pendingRoute = to
    })
    const endTracking = (to: RouteLocationNormalized): void => {
      if (pendingRoute === to) pendingRoute = undefined
    }
    router.afterEach(endTracking)
    // If even the first page cannot be loaded, only this route has the parameters of the link.
    router.onError((_error, to, from) => {
      if (from !== START_LOCATION) endTracking(to)
    })
  },
  getAllParams,
  getParamsOfRoute,
  removeAllParams,
  removeParams,
  getQueryParamByRouter,
  getQueryParamByRoute,
}
