import { isPlainObject, omit } from 'es-toolkit'
import { START_LOCATION, type RouteLocationNormalized, type Router } from 'vue-router'
import { getLogger } from '@/core/logging/Logger'
import { CookieUtils } from '@/core/storage/CookieUtils'
import { decodeUrlText } from '@/core/utilities/decodeUrlText'

export type LinkParameters = Record<string, string>

const COOKIE = 'query_params'

const logger = getLogger('CookieQueryParamsService')
let pendingRoute: RouteLocationNormalized | undefined
/** The address keeps them until the router is ready for another navigation. */
const removedNames = new WeakMap<RouteLocationNormalized, string[]>()

const countQuery = (route: RouteLocationNormalized): number => Object.keys(route.query).length

function getConsideredRoute({ currentRoute }: Router): RouteLocationNormalized {
  const current = currentRoute.value
  if (!pendingRoute) return current
  return current === START_LOCATION || countQuery(pendingRoute) > countQuery(current) ? pendingRoute : current
}

const toTexts = (query: RouteLocationNormalized['query']): LinkParameters =>
  Object.fromEntries(Object.entries(query).map(([name, value]) => [name, String([value].flat()[0] ?? '')]))

function readCookie(): LinkParameters {
  try {
    const parameters: unknown = JSON.parse(CookieUtils.getCookie(COOKIE) ?? '{}')
    return isPlainObject(parameters) ? parameters : {}
  } catch (error) {
    logger.error('Get error on parse params error:', error)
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

/** A provider adds its answer to the bare address, where the application has its paths. */
const isProviderAnswer = ({ path }: RouteLocationNormalized): boolean =>
  /^\/(state=|access_token=)/.test(path)

/** A value may hold "&" and "=": the address is taken apart as it was sent, and decoded then. */
function parseEncoded(text: string): LinkParameters {
  const pairs = [...text.matchAll(/([^&/=]+)=([^&]*)/g)]
  return Object.fromEntries(pairs.map(([, name = '', value = '']) => [name, decodeUrlText(value)]))
}

const getPath = (route: RouteLocationNormalized): string => (isProviderAnswer(route) ? '/' : route.path)

function getParamsOfRoute(route: RouteLocationNormalized): LinkParameters {
  const parameters = {
    ...readCookie(),
    ...toTexts(route.query),
    ...(isProviderAnswer(route) && parseEncoded(route.path)),
    ...parseEncoded(route.fullPath.replace(/^[^#]*#?/, '')),
  }
  return omit(parameters, removedNames.get(route) ?? [])
}

const getAllParams = (router: Router): LinkParameters => getParamsOfRoute(getConsideredRoute(router))

function removeAllParams(router: Router): void {
  CookieUtils.deleteCookie(COOKIE)
  void router.replace({ path: getPath(getConsideredRoute(router)), query: {}, hash: '' })
}

function removeParams(router: Router, names: string[], isHashCleared = false): void {
  const all = getAllParams(router)
  removeFromCookie(names)
  if (!Object.keys(all).length && !isHashCleared) return
  const route = getConsideredRoute(router)
  removedNames.set(route, [...(removedNames.get(route) ?? []), ...names])
  const query = omit(all, names)
  void router.replace({ path: getPath(route), query, hash: isHashCleared ? '' : route.hash })
}

const getQueryParamByRouter = (name: string, router: Router): string | undefined =>
  readCookie()[name] || getAllParams(router)[name]

const getQueryParamByRoute = (name: string, { query }: RouteLocationNormalized): string | undefined =>
  readCookie()[name] || toTexts(query)[name]

/** What a link into the application carries, in its query, in its hash part or in a cookie that the site left. */
export const CookieQueryParamsService = {
  /** Before all other guards: the router does not tell where it is going, and the start asks on the way. */
  trackNavigation(router: Router): void {
    router.beforeEach((to) => {
      pendingRoute = to
    })
    router.afterEach((to) => {
      if (pendingRoute === to) pendingRoute = undefined
    })
  },
  getAllParams,
  getParamsOfRoute,
  removeAllParams,
  removeParams,
  getQueryParamByRouter,
  getQueryParamByRoute,
}
