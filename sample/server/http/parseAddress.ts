export const parseAddress = (text: string): URL | undefined =>
  URL.canParse(text) ? new URL(text) : undefined
