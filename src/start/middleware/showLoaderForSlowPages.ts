import { START_LOCATION, type RouteLocationNormalized, type Router } from 'vue-router'
import { startLoaderAfter } from '@/controls/popups/startLoaderAfter'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { RootStore } from '@/core/store'

/** In ms. Most pages are there before anybody would look for a sign. */
const PATIENCE = 300

/** Whoever has pressed a link on a slow line sees that its page is on the way. */
export function showLoaderForSlowPages(router: Router, store: RootStore): void {
  let newest: RouteLocationNormalized | undefined
  let finishLoader = (): void => undefined

  router.beforeEach((to, from) => {
    finishLoader()
    newest = to
    // The first page and the reader have signs of their own.
    if (from !== START_LOCATION && to.name !== RouteNames.PRESENT_PUBLICATION)
      finishLoader = startLoaderAfter(store, PATIENCE)
  })
  // One that was given up ends after the next has begun.
  router.afterEach((to) => {
    if (to === newest) finishLoader()
  })
  router.onError(() => finishLoader())
}
