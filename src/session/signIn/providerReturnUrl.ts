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

const forgetTabCode = (): void => SessionStorageJson.remove(KEY)

/** `persisted` is true if the user has returned with the button "Back" to a page that the browser had kept in memory. */
function handlePageShow({ persisted }: PageTransitionEvent): void {
  if (persisted) forgetTabCode()
}

/**
 * The URL to which a provider returns after the sign-in. It contains a random code, by which this browser recognises a
 * sign-in that it has requested itself. A link from a stranger could otherwise sign the user in to the stranger's
 * account.
 *
 * Some servers replace the hash of the URL, and the code with it. Therefore, the code is also in the session storage of
 * the tab, until the tab shows the application again.
 */
export const providerReturnUrl = {
  KEY,
  addParameter,
  /** Adds the code. If a sign-in has not been finished, its code is used again, so that both tabs can return. */
  addCode(url: string): string {
    const code = LocalStorageJson.get<string>(KEY) ?? randomCryptoString(30)
    LocalStorageJson.set(KEY, code)
    SessionStorageJson.set(KEY, code)
    window.addEventListener('pageshow', handlePageShow)
    return addParameter(url, KEY, code)
  },
  /** Returns the provider's parameters without the code, or undefined if this browser has not requested the sign-in. */
  findLoginInfo({
    [KEY]: returnedCode,
    ...loginInfo
  }: Record<string, string>): Record<string, string> | undefined {
    // The code of the tab does not count if another page has opened the tab. That page could also open a stranger's
    // link in it, while the user is at the provider.
    const tabCode = window.opener ? null : SessionStorageJson.get<string>(KEY)
    const code = returnedCode ?? tabCode
    return code !== null && code === LocalStorageJson.get(KEY) ? loginInfo : undefined
  },
  /** Call this when the application has handled its URL. By then, the user has finished the sign-in or given it up. */
  forgetTabCode,
  /** Call this after the sign-in, and not before, because the user can reload the page while it is in progress. */
  forgetCode: (): void => localStorage.removeItem(KEY),
}
