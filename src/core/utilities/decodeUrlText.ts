/** Decodes a URL-encoded text. Returns an empty text if the encoding is invalid. */
export function decodeUrlText(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return ''
  }
}
