/** Returns all cookies as "name=value". */
const listCookies = (): string[] => document.cookie.split(';').map((cookie) => cookie.trim())

/** Converts a value to JSON. Semicolons and non-ASCII characters are escaped, because a cookie cannot contain them. */
const toCookieValue = (value: unknown): string =>
  JSON.stringify(value ?? null).replace(
    /[;\u007f-\uffff]/g,
    (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
  )

function deleteCookie(name: string): void {
  document.cookie = `${name}=; Path=/; Expires=Thu, 01 Jan 1970 00:00:01 GMT;`
}

export const CookieUtils = {
  /** On a website with HTTPS, browsers never send the cookie unencrypted, because it can contain the session's key. */
  setCookie(name: string, value: unknown): void {
    const encryption = location.protocol === 'https:' ? ' Secure;' : ''
    document.cookie = `${name}=${toCookieValue(value)}; Path=/;${encryption}`
  },

  /** Returns the JSON text of a cookie, or null if two cookies have the name, because either could be the right one. */
  getCookie(name: string): string | null {
    const found = listCookies().filter((cookie) => cookie.startsWith(`${name}=`))
    return found.length === 1 ? (found[0]?.slice(name.length + 1) ?? null) : null
  },

  deleteCookie,

  deleteAllCookies(): void {
    listCookies().forEach((cookie) => deleteCookie(cookie.split('=')[0] ?? ''))
  },
}
