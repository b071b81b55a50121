/** A text that was encoded for an address; a damaged one gives nothing. */
export function decodeUrlText(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return ''
  }
}
