import type { RouteLocationNormalized, RouteLocationRaw } from 'vue-router'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import type { ReadStore } from '@/core/store'
import { parseUrlQuery } from '@/core/utilities/parseUrlQuery'

interface Redirect {
  name: string
  query?: Record<string, string>
}

type Guard = (to: RouteLocationNormalized, store: ReadStore) => Redirect | undefined

/** What a sign-in elsewhere comes back with stands in the path. */
const finishOauth: Guard = ({ path }, store) => ({
  name: store.getters['ContextStore/getAfterOauthRoute'],
  query: parseUrlQuery(path),
})

const guards: [RegExp, Guard][] = [
  [
    /\/resetPassword/,
    (to, store) =>
      CookieQueryParamsService.getQueryParamByRoute('taskConfirmationHashCode', to)
        ? undefined
        : { name: store.getters['ContextStore/getDefaultRoute'] },
  ],
  [
    /\/login.*/,
    (_to, store) =>
      store.getters['UserStore/isAuthenticated']
        ? { name: store.getters['ContextStore/getAfterLoginRoute'] }
        : undefined,
  ],
  [/\/state=.*/, finishOauth],
  [/\/access_token.*/, finishOauth],
]

/** The first pattern that fits decides, also when its guard has nothing to say. */
export function findSignInRedirect(
  to: RouteLocationNormalized,
  store: ReadStore,
): RouteLocationRaw | undefined {
  const [, guard] = guards.find(([pattern]) => pattern.test(to.path)) ?? []
  const target = guard?.(to, store)
  return target && target.name !== to.name ? target : undefined
}
