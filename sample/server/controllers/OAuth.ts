import { anybody, type Controller } from '../rest/Controller'
import { textOf } from '../rest/fields'
import { parseAddress } from '../http/parseAddress'
import { RequestFailure } from '../http/RequestFailure'
import { redirect } from '../rest/RestReply'
import { giveToken } from '../sessions/giveToken'

/** Routes lie behind the hash, and so do their parameters. */
function withParameters(address: URL, parameters: Record<string, string>): string {
  const route = address.hash || '#/'
  return `${address.origin}${address.pathname}${address.search}${route}${route.includes('?') ? '&' : '?'}${new URLSearchParams(parameters)}`
}

/** Stands in for the outside providers: whoever comes is signed in there already and goes straight back. */
export const OAuth: Controller = {
  path: 'rest/oauth',
  actions: {
    'GET ': anybody(({ data, origin }, { state }) => {
      const provider = textOf(data.provider)
      const address = parseAddress(textOf(data.returnURI))
      if (!/^\w+$/.test(provider) || address?.origin !== origin) {
        throw new RequestFailure(400, 'A provider and an address of this client are needed.')
      }
      return redirect(withParameters(address, { state: provider, access_token: giveToken(state, provider) }))
    }),
  },
}
