/** Returns undefined for a relative or invalid URL. */
export const parseAbsoluteUrl = (text: string): URL | undefined =>
  URL.canParse(text) ? new URL(text) : undefined
