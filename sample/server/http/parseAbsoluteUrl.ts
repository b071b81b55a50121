export const parseAbsoluteUrl = (text: string): URL | undefined =>
  URL.canParse(text) ? new URL(text) : undefined
