import type { RouteLocationNormalized, RouteLocationRaw } from 'vue-router'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import type { ReadStore } from '@/core/store'
import { parseUrlQuery } from '@/core/utilities/parseUrlQuery'

interface Redirect {
  name: string
  query?: Record<string, string>
}

type FindRedirect = (to: RouteLocationNormalized, store: ReadStore) => Redirect | undefined

/**
 * Sign-in providers return to URLs such as "#state=…", which the router reads as a path. This moves the parameters to
 * the query.
 */
const redirectProviderReturn: FindRedirect = ({ path }, store) => ({
  name: store.getters['ContextStore/getAfterOauthRoute'],
  query: parseUrlQuery(path),
})

/** Only the first pattern that matches the path is used, even if its function returns no redirect. */
const redirects: [RegExp, FindRedirect][] = [
  [
    /\/resetPassword/,
    (to, store) =>
      CookieQueryParamsService.getQueryParamByRoute('taskConfirmationHashCode', to)
        ? undefined
        : { name: store.getters['ContextStore/getDefaultRoute'] },
  ],
  [
    /\/login/,
    (_to, store) =>
      store.getters['UserStore/isAuthenticated']
        ? { name: store.getters['ContextStore/getAfterLoginRoute'] }
        : undefined,
  ],
  [/\/state=/, redirectProviderReturn],
  [/\/access_token/, redirectProviderReturn],
]

/** Returns the redirect for a page that is part of signing in, if it needs one. */
export function findSignInRedirect(
  to: RouteLocationNormalized,
  store: ReadStore,
): RouteLocationRaw | undefined {
  const [, find] = redirects.find(([pattern]) => pattern.test(to.path)) ?? []
  const redirect = find?.(to, store)
  return redirect && redirect.name !== to.name ? redirect : undefined
}
