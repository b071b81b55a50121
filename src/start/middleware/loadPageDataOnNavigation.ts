import {
  isNavigationFailure,
  NavigationFailureType,
  type RouteLocationNormalized,
  type Router,
} from 'vue-router'
import type { RootStore } from '@/core/store'
import { isSamePage } from '@/start/middleware/isSamePage'

/** Reads a page's data before the page appears. */
export function loadPageDataOnNavigation(router: Router, store: RootStore): void {
  let running: Promise<unknown> = Promise.resolve()
  let newest: RouteLocationNormalized
  let readingCount = 0
  /** Another page was asked for: it may have changed what the page on the screen rests on. */
  let isLeaving = false

  router.beforeEach((to, from) => {
    isLeaving ||= !isSamePage(to, from)
  })
  router.beforeResolve(async (to, from) => {
    newest = to
    const { importDataLoader } = to.meta
    if (isSamePage(to, from) && !(isLeaving && importDataLoader)) {
      const { pageData, pageDataVersion } = from.meta
      Object.assign(to.meta, { pageData, pageDataVersion })
      return true
    }
    // Two steps at a time would fill the same store modules.
    await running.catch(() => undefined)
    // The router drops it by itself; "false" would take back the address of the newer page.
    if (to !== newest) return true
    const step = await importDataLoader?.()
    if (!step) return true
    const reading = step(store, to)
    running = reading
    to.meta.pageData = await reading
    to.meta.pageDataVersion = readingCount += 1
    return true
  })
  router.afterEach((to, _from, failure) => {
    if (!failure) isLeaving = false
    // Whoever stays after all has to come back, though the router sees no way to go.
    else if (isLeaving && isNavigationFailure(failure, NavigationFailureType.duplicated)) {
      const { path, query, hash } = to
      void router.replace({ path, query, hash, force: true })
    }
  })
}
