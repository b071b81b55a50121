import { allowAnyone, type Controller } from '../rest/Controller'
import { asText } from '../rest/fields'
import { parseAbsoluteUrl } from '../http/parseAbsoluteUrl'
import { HttpError } from '../http/HttpError'
import { createRedirect } from '../rest/NonJsonResponse'
import { createProviderToken } from '../sessions/createProviderToken'

/** Routes lie behind the hash, and so do their parameters. */
function withParameters(address: URL, parameters: Record<string, string>): string {
  const route = address.hash || '#/'
  return `${address.origin}${address.pathname}${address.search}${route}${route.includes('?') ? '&' : '?'}${new URLSearchParams(parameters)}`
}

/** Stands in for the outside providers: whoever comes is signed in there already and goes straight back. */
export const OAuth: Controller = {
  path: 'rest/oauth',
  actions: {
    'GET ': allowAnyone(({ data, origin }, { state }) => {
      const provider = asText(data.provider)
      const address = parseAbsoluteUrl(asText(data.returnURI))
      if (!/^\w+$/.test(provider) || address?.origin !== origin) {
        throw new HttpError(400, 'A provider and an address of this client are needed.')
      }
      return createRedirect(
        withParameters(address, { state: provider, access_token: createProviderToken(state, provider) }),
      )
    }),
  },
}
