import { START_LOCATION, type RouteLocationNormalized, type Router } from 'vue-router'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import type { RunningStore } from '@/core/store'

/** In ms. Most pages are there before anybody would look for a sign. */
const PATIENCE = 300

/** Whoever has pressed a link on a slow line sees that its page is on the way. */
export function announceSlowPages(router: Router, store: RunningStore): void {
  let newest: RouteLocationNormalized | undefined
  let timer: ReturnType<typeof setTimeout> | undefined
  let isShown = false

  function show(): void {
    isShown = true
    void store.dispatch('ManagePopupStore/startLoader')
  }
  function end(): void {
    clearTimeout(timer)
    if (isShown) void store.dispatch('ManagePopupStore/finishLoader', { isAtOnce: true })
    isShown = false
  }

  router.beforeEach((to, from) => {
    end()
    newest = to
    // The first page and the reader have signs of their own.
    if (from !== START_LOCATION && to.name !== RouteNames.PRESENT_PUBLICATION)
      timer = setTimeout(show, PATIENCE)
  })
  // One that was given up ends after the next has begun.
  router.afterEach((to) => {
    if (to === newest) end()
  })
  router.onError(end)
}
