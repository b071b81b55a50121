import {
  isNavigationFailure,
  NavigationFailureType,
  type RouteLocationNormalized,
  type Router,
} from 'vue-router'
import type { RootStore } from '@/core/store'
import { isSamePage } from '@/start/middleware/isSamePage'

/** Loads the data of each page before the page is rendered, and stores it in `route.meta.pageData`. */
export function loadPageDataOnNavigation(router: Router, store: RootStore): void {
  let lastLoading: Promise<unknown> = Promise.resolve()
  let latestRoute: RouteLocationNormalized
  let loadCount = 0
  /**
   * True from the start of a navigation to another page until a page has opened. Loading the data of the other page
   * may have changed the store modules that the current page uses.
   */
  let isLeaving = false

  router.beforeEach((to, from) => {
    isLeaving ||= !isSamePage(to, from)
  })
  router.beforeResolve(async (to, from) => {
    latestRoute = to
    const { importDataLoader } = to.meta
    const isDataOutdated = isLeaving && importDataLoader !== undefined
    // Only the query or hash has changed, so the page keeps its data.
    if (isSamePage(to, from) && !isDataOutdated) {
      const { pageData, pageDataVersion } = from.meta
      Object.assign(to.meta, { pageData, pageDataVersion })
      return true
    }
    // Two data loaders at the same time would change the same store modules.
    await lastLoading.catch(() => undefined)
    // The user has opened another page. The router ends this navigation itself; `false` would change the URL back.
    if (to !== latestRoute) return true
    const loadData = await importDataLoader?.()
    if (!loadData) return true
    const loading = loadData(store, to)
    lastLoading = loading
    to.meta.pageData = await loading
    // With a new version, the component of the page is created again.
    to.meta.pageDataVersion = loadCount += 1
    return true
  })
  router.afterEach((to, _from, failure) => {
    if (!failure) isLeaving = false
    // The user has returned to the current page before the other one opened. The router does nothing in this case, but
    // the data must be loaded again.
    else if (isLeaving && isNavigationFailure(failure, NavigationFailureType.duplicated)) {
      const { path, query, hash } = to
      void router.replace({ path, query, hash, force: true })
    }
  })
}
