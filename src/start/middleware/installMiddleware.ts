import {
  loadRouteLocation,
  START_LOCATION,
  type RouteLocationNormalized,
  type RouteLocationRaw,
  type Router,
} from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { ReadingThemes } from '@/core/constants/reader/ReadingThemes'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import { getLogger } from '@/core/logging/Logger'
import { hasStoreModule, type RootStore } from '@/core/store'
import { LocalizationService } from '@/i18n/LocalizationService'
import { isBuildOutdated } from '@/platform/isBuildOutdated'
import { loadReaderStores } from '@/start/loadReaderStores'
import { enterRouteOrRedirect } from '@/start/middleware/enterRouteOrRedirect'
import { findSignInRedirect } from '@/start/middleware/findSignInRedirect'
import { hasRequiredRole } from '@/start/middleware/hasRequiredRole'
import { isSamePage } from '@/start/middleware/isSamePage'
import { AppService } from '@/start/stages/AppService'

const logger = getLogger('router')

type Redirect = RouteLocationRaw | undefined
type FindRedirect = (
  to: RouteLocationNormalized,
  from: RouteLocationNormalized,
) => Redirect | Promise<Redirect>

const isReader = ({ name }: RouteLocationNormalized): boolean => name === RouteNames.PRESENT_PUBLICATION

/** Shown in place of a page that could not be loaded. Its own code is part of the first scripts. */
const FALLBACK_PAGE = 'offline-fallback'

/** Pages whose English texts are part of the first scripts, so that no further file must be loaded for them. */
const pagesWithBuiltInTexts: unknown[] = [
  FALLBACK_PAGE,
  RouteNames.MANAGE_PUBLICATION,
  RouteNames.MANAGE_PUBLICATION_LANGUAGE,
  RouteNames.MANAGE_ABOUT,
]

/**
 * Loads the application again, at the URL of the route. The promise never resolves. Otherwise the router would restore
 * the previous URL before the browser has left the page.
 */
function reloadAtRoute({ fullPath }: RouteLocationNormalized): Promise<never> {
  location.hash = fullPath
  // Changing the hash does not load the page again.
  location.reload()
  return new Promise(() => {})
}

/** In ms. */
const MIN_TIME_BETWEEN_RELOADS = 60_000

/**
 * Whether a page that could not be loaded may load the application again. The fallback page tries again and again, and a
 * reload does not help if a cache still has the old `index.html`. So its attempts reload at most once a minute.
 */
const canReload = ({ name }: RouteLocationNormalized): boolean =>
  name !== FALLBACK_PAGE || performance.now() > MIN_TIME_BETWEEN_RELOADS

const loadPageCode = (to: RouteLocationNormalized, store: RootStore): Promise<unknown> =>
  Promise.all([
    loadRouteLocation(to),
    to.meta.importDataLoader?.(),
    to.meta.needsReaderStores && loadReaderStores(store),
    pagesWithBuiltInTexts.includes(to.name) || LocalizationService.loadAllEnglishMessages(),
  ])

/** Loads the code of a page. If that fails, returns a redirect to the fallback page. */
async function loadPageOrRedirect(
  to: RouteLocationNormalized,
  from: RouteLocationNormalized,
  store: RootStore,
): Promise<Redirect> {
  try {
    // A single request can fail even if the device is online, so this tries twice.
    await loadPageCode(to, store).catch(() => loadPageCode(to, store))
    return undefined
  } catch (error) {
    // If not even the library can be loaded, the start has failed: the fallback page could not lead to any other page.
    if (from === START_LOCATION && to.name === RouteNames.MANAGE_PUBLICATION) throw error
    logger.warn(`The page "${String(to.name)}" could not be loaded:`, error)
    const shouldReload = from !== START_LOCATION && canReload(from) && (await isBuildOutdated())
    if (shouldReload) return reloadAtRoute(to)
    // The history keeps this state, so the fallback page still has it after a reload.
    return { name: FALLBACK_PAGE, state: { missedPage: to.fullPath, wasOnline: navigator.onLine } }
  }
}

/**
 * Sets the theme for the page that has just opened. Only the reader can be dark, if the user has chosen its night
 * theme. Its own components then set the theme of Vuetify's controls, so `setControlsDark` is called only for other
 * pages.
 */
function applyTheme(
  store: RootStore,
  route: RouteLocationNormalized,
  setControlsDark: (isDark: boolean) => void,
): void {
  const isDark =
    isReader(route) &&
    hasStoreModule(store, 'ReadingSettingsStore') &&
    store.getters['ReadingSettingsStore/getLocalStoredThemeName']() === ReadingThemes.NIGHT
  store.commit('ContextStore/setVuetifyDarkMode', isDark)
  if (!isReader(route)) setControlsDark(false)
}

/**
 * Adds the navigation guards that start the application, check whether the page may open, and load its code. They run
 * in this order, and again from the beginning after each redirect.
 *
 * @param setControlsDark changes the theme of Vuetify's controls
 */
export function installMiddleware(
  router: Router,
  store: RootStore,
  setControlsDark: (isDark: boolean) => void,
): void {
  CookieQueryParamsService.trackNavigation(router)
  let latestRoute: RouteLocationNormalized
  router.beforeEach((to) => {
    latestRoute = to
  })
  router.beforeEach(async (to, from) => {
    // The page's files and code load while the application starts. `loadPageOrRedirect` handles errors later.
    if (!isSamePage(to, from)) to.meta.preload?.(store, to)
    loadRouteLocation(to).catch(() => undefined)
    await AppService.init(store, router, to)
    // The user may have been given the role after their profile was loaded.
    if (!hasRequiredRole(store, to)) await store.dispatch('UserStore/getUserProfile')
  })
  /**
   * Adds a guard that does nothing if the user has opened another page in the meantime. The router then ends the old
   * navigation itself. A redirect or `false` would change the URL of the new page.
   */
  const addGuard = (findRedirect: FindRedirect): void =>
    void router.beforeEach(async (to, from) => {
      const redirect = to === latestRoute ? await findRedirect(to, from) : undefined
      return to === latestRoute ? redirect : undefined
    })
  // Is it the URL of a sign-in page that the user does not need, or to which a sign-in provider has returned?
  addGuard((to) => findSignInRedirect(to, store))
  // Does the page exist, and may the user open it?
  addGuard((to, from) => enterRouteOrRedirect(router, store, to, from))
  // Can its code be loaded?
  addGuard((to, from) => loadPageOrRedirect(to, from, store))
  router.afterEach((to, _from, failure) => {
    if (failure) return
    // Removes the background of the reading theme, which index.html shows while a book opens.
    requestAnimationFrame(() => delete document.documentElement.dataset.opening)
    // The theme changes only now, because the previous page was visible until the new one was ready.
    applyTheme(store, to, setControlsDark)
  })
}
