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

type Target = RouteLocationRaw | undefined
type Guard = (to: RouteLocationNormalized, from: RouteLocationNormalized) => Target | Promise<Target>

const isReader = ({ name }: RouteLocationNormalized): boolean => name === RouteNames.PRESENT_PUBLICATION

/** It shows that another page did not come, and can wait for nothing itself. */
const FALLBACK = 'offline-fallback'

const firstPages: unknown[] = [
  FALLBACK,
  RouteNames.MANAGE_PUBLICATION,
  RouteNames.MANAGE_PUBLICATION_LANGUAGE,
  RouteNames.MANAGE_ABOUT,
]

/** Never ends, since the router would take the address back before the page has gone. */
function openAnew({ fullPath }: RouteLocationNormalized): Promise<never> {
  location.hash = fullPath
  // Only the hash part differs, which alone would not load the page.
  location.reload()
  return new Promise(() => {})
}

const fetchCode = (to: RouteLocationNormalized, store: RootStore): Promise<unknown> =>
  Promise.all([
    loadRouteLocation(to),
    to.meta.needsReaderStores && loadReaderStores(store),
    // These have their texts, and many begin there.
    firstPages.includes(to.name) || LocalizationService.loadFullEnglish(),
  ])

/** Fetches the code of a page; without a library there is nowhere to go back to. */
async function fetchPage(
  to: RouteLocationNormalized,
  from: RouteLocationNormalized,
  store: RootStore,
): Promise<Target> {
  try {
    // One file that was lost on its way is no lost network.
    await fetchCode(to, store).catch(() => fetchCode(to, store))
    return undefined
  } catch (error) {
    if (from === START_LOCATION && to.name === RouteNames.MANAGE_PUBLICATION) throw error
    logger.warn(`The page "${String(to.name)}" could not be fetched:`, error)
    const isLeftBehind = from !== START_LOCATION && (await isBuildOutdated())
    if (isLeftBehind) return openAnew(to)
    // The history keeps this also for whoever reloads the page that he finds in its place.
    return { name: FALLBACK, state: { missedPage: to.fullPath, wasOnline: navigator.onLine } }
  }
}

/** What happens before a page is shown, in this order; a redirect begins again with the first. */
export function installMiddleware(
  router: Router,
  store: RootStore,
  setDarkControls: (isDark: boolean) => void,
): void {
  CookieQueryParamsService.trackNavigation(router)
  let newest: RouteLocationNormalized
  router.beforeEach((to) => {
    newest = to
  })
  router.beforeEach(async (to, from) => {
    // The page's own code comes meanwhile, as do its first files; whether they came is asked later.
    if (!isSamePage(to, from)) to.meta.preload?.(store, to)
    loadRouteLocation(to).catch(() => undefined)
    await AppService.init(store, router, to)
    // He may have got the role since his profile was read.
    if (!hasRequiredRole(store, to)) await store.dispatch('UserStore/getUserProfile')
  })
  /** For whoever has gone on, the router itself drops the page; a redirect or "false" would move the address of the next. */
  const guard = (decide: Guard): void =>
    void router.beforeEach(async (to, from) => {
      const target = to === newest ? await decide(to, from) : undefined
      return to === newest ? target : undefined
    })
  guard((to) => findSignInRedirect(to, store))
  guard((to, from) => enterRouteOrRedirect(router, store, to, from))
  guard((to, from) => fetchPage(to, from, store))
  // The page before keeps its own look until the next one is ready.
  router.afterEach((to, _from, failure) => {
    if (failure) return
    // The host page has shown the colour of the book until now.
    requestAnimationFrame(() => delete document.documentElement.dataset.opening)
    const isDark =
      isReader(to) &&
      hasStoreModule(store, 'ReadingSettingsStore') &&
      store.getters['ReadingSettingsStore/getLocalStoredThemeName']() === ReadingThemes.NIGHT
    store.commit('ContextStore/setVuetifyDarkMode', isDark)
    // The reader dresses the controls by its own theme.
    if (!isReader(to)) setDarkControls(isDark)
  })
}
