/** Returns undefined if the text is not a URL. With `base` null, a relative URL is not accepted either. */
export function parseUrl(text: string, base: string | null = document.baseURI): URL | undefined {
  try {
    return new URL(text, base ?? undefined)
  } catch {
    return undefined
  }
}
