import { LocalStorageJson } from '@/core/storage/LocalStorageJson'
import { SessionStorageJson } from '@/core/storage/SessionStorageJson'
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
 * The URL to which a provider returns after the sign-in. It contains a random code, by which this browser recognises a
 * sign-in that it has requested itself. A link from a stranger could otherwise sign the user in to the stranger's
 * account.
 */
export const providerReturnUrl = {
  addParameter,
  /** Adds the code. If a sign-in has not been finished, its code is used again, so that both tabs can return. */
  addCode(url: string): string {
    const code = LocalStorageJson.get<string>(KEY) ?? randomCryptoString(30)
    LocalStorageJson.set(KEY, code)
    SessionStorageJson.set(KEY, code)
    return addParameter(url, KEY, code)
  },
  /**
   * Returns the provider's parameters without the code, or undefined if this browser has not requested the sign-in. Some
   * servers replace the hash of the URL, and the code with it. Then only the tab that has requested the sign-in knows it.
   */
  findLoginInfo({
    [KEY]: returnedCode,
    ...loginInfo
  }: Record<string, string>): Record<string, string> | undefined {
    const code = returnedCode ?? SessionStorageJson.get<string>(KEY)
    return code !== null && code === LocalStorageJson.get(KEY) ? loginInfo : undefined
  },
  /** Call this after the sign-in, and not before, because the user can reload the page while it is in progress. */
  forgetCode: (): void => localStorage.removeItem(KEY),
}
