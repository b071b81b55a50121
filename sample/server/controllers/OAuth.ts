import { allowAnyone, type Controller } from '../rest/Controller'
import { asText } from '../rest/fields'
import { parseAbsoluteUrl } from '../http/parseAbsoluteUrl'
import { HttpError } from '../http/HttpError'
import { createRedirect } from '../rest/NonJsonResponse'
import { createProviderToken } from '../sessions/createProviderToken'

/** Adds parameters to the route, which is in the hash of the URL. */
function addRouteParameters(url: URL, parameters: Record<string, string>): string {
  const route = url.hash || '#/'
  const separator = route.includes('?') ? '&' : '?'
  return `${url.origin}${url.pathname}${url.search}${route}${separator}${new URLSearchParams(parameters)}`
}

/** Simulates the page of a sign-in provider. It redirects back immediately, as if the user were signed in there. */
export const OAuth: Controller = {
  path: 'rest/oauth',
  actions: {
    'GET ': allowAnyone(({ data, origin }, { state }) => {
      const provider = asText(data.provider)
      const returnUrl = parseAbsoluteUrl(asText(data.returnURI))
      if (!/^\w+$/.test(provider) || returnUrl?.origin !== origin) {
        throw new HttpError(400, 'A provider name and a return URL on this site are required.')
      }
      const parameters = { state: provider, access_token: createProviderToken(state, provider) }
      return createRedirect(addRouteParameters(returnUrl, parameters))
    }),
  },
}
