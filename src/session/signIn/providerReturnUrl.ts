import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { randomCryptoString } from '@/core/utilities/identifiers'

const KEY = 'signInCode'

/** Adds a parameter to the route, which is in the hash of the URL. */
const addParameter = (url: string, name: string, value: string): string => {
  const urlWithRoute = url.includes('#') ? url : `${url}#/`
  const route = urlWithRoute.slice(urlWithRoute.indexOf('#'))
  const separator = route.includes('?') ? '&' : '?'
  return `${urlWithRoute}${separator}${name}=${encodeURIComponent(value)}`
}

/**
 * The URL to which a provider returns after the sign-in. It contains a random code, by which this device recognises a
 * sign-in that it has requested itself.
 */
export const providerReturnUrl = {
  addParameter,
  addCode(url: string): string {
    const code = randomCryptoString(30)
    LocalStorageJson.set(KEY, code)
    return addParameter(url, KEY, code)
  },
  /**
   * Checks the parameters with which a provider has returned. Returns them without the code, and whether this device
   * has requested the sign-in. Each code is valid only once.
   */
  consumeCode<Link extends Record<string, string>>({ [KEY]: code, ...link }: Link) {
    const isRequestedHere = code !== undefined && code === LocalStorageJson.get(KEY)
    if (isRequestedHere) localStorage.removeItem(KEY)
    return { link, isRequestedHere }
  },
}
