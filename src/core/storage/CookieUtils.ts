const readEntries = (): string[] => document.cookie.split(';').map((entry) => entry.trim())

/** Only ASCII without ";" survives in a cookie; inside JSON texts both can be written as escapes. */
const toCookieValue = (value: unknown): string =>
  JSON.stringify(value ?? null).replace(
    /[;\u007f-\uffff]/g,
    (sign) => `\\u${sign.charCodeAt(0).toString(16).padStart(4, '0')}`,
  )

function deleteCookie(name: string): void {
  document.cookie = `${name}=; Path=/; Expires=Thu, 01 Jan 1970 00:00:01 GMT;`
}

export const CookieUtils = {
  setCookie(name: string, value: unknown): void {
    document.cookie = `${name}=${toCookieValue(value)}; Path=/;`
  },

  /** The raw text; nothing when the name occurs twice, since the right one can't be told. */
  getCookie(name: string): string | null {
    const found = readEntries().filter((entry) => entry.startsWith(`${name}=`))
    return found.length === 1 ? (found[0]?.slice(name.length + 1) ?? null) : null
  },

  deleteCookie,

  deleteAllCookies(): void {
    readEntries().forEach((entry) => deleteCookie(entry.split('=')[0] ?? ''))
  },
}
