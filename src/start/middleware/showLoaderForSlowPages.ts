import { START_LOCATION, type RouteLocationNormalized, type Router } from 'vue-router'
import { startLoaderAfter } from '@/controls/popups/startLoaderAfter'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { RootStore } from '@/core/store'

/** Most pages open faster than this and need no loader. */
const LOADER_DELAY_MS = 300

/** Shows the loader while a page takes long to open, so that the user knows that their click had an effect. */
export function showLoaderForSlowPages(router: Router, store: RootStore): void {
  let latestRoute: RouteLocationNormalized | undefined
  let finishLoader = (): void => undefined

  router.beforeEach((to, from) => {
    finishLoader()
    latestRoute = to
    // The first page and the reader have their own loading indicators.
    if (from !== START_LOCATION && to.name !== RouteNames.PRESENT_PUBLICATION)
      finishLoader = startLoaderAfter(store, LOADER_DELAY_MS)
  })
  router.afterEach((to) => {
    // A cancelled navigation ends after the next one has begun, and must not hide its loader.
    if (to === latestRoute) finishLoader()
  })
  router.onError(() => finishLoader())
}
