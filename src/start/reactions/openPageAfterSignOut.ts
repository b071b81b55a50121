import type { RouteLocationNormalized, Router } from 'vue-router'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import type { AppStore } from '@/core/store'

/** Whoever only lacked a session gets the page that he has asked for. */
export async function openPageAfterSignOut(
  store: AppStore,
  router: Router,
  start: RouteLocationNormalized,
  haveUser: boolean,
): Promise<void> {
  const link = CookieQueryParamsService.getAllParams(router)
  if (link.taskConfirmationHashCode) return
  // The page did not wait for a slow server, and its reader may be anywhere by now.
  if (!haveUser && store.getters['ContextStore/isStoresInit']) return
  const isAskedFor = start.path !== '/' || Object.values(link).some((value) => value.length)
  if (!haveUser && isAskedFor) {
    await router.push({ name: start.name ?? undefined, params: start.params, query: link, hash: start.hash })
    return
  }
  await store.dispatch('UserStore/stopActualizeUser')
  const name = store.getters['ContextStore/getDefaultRoute']
  if ((store.getters['ContextStore/appState'] || start.name) !== name) await router.push({ name })
}
