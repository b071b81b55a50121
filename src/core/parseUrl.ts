/** Nothing where the text is no address. Without an origin it lies on the page's own server, if it may have a base. */
export function parseUrl(address: string, base: string | null = document.baseURI): URL | undefined {
  try {
    return new URL(address, base ?? undefined)
  } catch {
    return undefined
  }
}
