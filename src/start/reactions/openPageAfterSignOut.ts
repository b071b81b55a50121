import type { RouteLocationNormalized, Router } from 'vue-router'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import type { AppStore } from '@/core/store'

/**
 * Opens the default page. If the server ends a guest session during the start, the page of the URL opens instead.
 *
 * @param haveUser whether a registered user was signed in
 */
export async function openPageAfterSignOut(
  store: AppStore,
  router: Router,
  initialRoute: RouteLocationNormalized,
  haveUser: boolean,
): Promise<void> {
  const linkParameters = CookieQueryParamsService.getAllParams(router)
  if (linkParameters.taskConfirmationHashCode) return
  // The server has responded so late that the start did not wait for it. The page that the visitor has opened since
  // then must stay open.
  if (!haveUser && store.getters['ContextStore/isStoresInit']) return
  const isPageRequested =
    initialRoute.path !== '/' || Object.values(linkParameters).some((value) => value.length)
  if (!haveUser && isPageRequested) {
    await router.push({
      name: initialRoute.name ?? undefined,
      params: initialRoute.params,
      query: linkParameters,
      hash: initialRoute.hash,
    })
    return
  }
  await store.dispatch('UserStore/stopActualizeUser')
  const name = store.getters['ContextStore/getDefaultRoute']
  if ((store.getters['ContextStore/appState'] || initialRoute.name) !== name) await router.push({ name })
}
