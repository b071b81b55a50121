/** Nothing where the text is no address; one without an origin lies on the page's own server. */
export function parseAddress(address: string): URL | undefined {
  try {
    return new URL(address, document.baseURI)
  } catch {
    return undefined
  }
}
