import { parseUrl } from '@/core/parseUrl'

const SHORT_LINK_PATH = '/link/'

export const isShortLink = (text: string): boolean => text.includes(SHORT_LINK_PATH)

/** Does not use `URL.canParse`, because Safari supports it only since version 17. */
export const isAbsoluteUrl = (text: string): boolean => parseUrl(text, null) !== undefined

/**
 * Finds a short link or a link to the reader in a text that the user has pasted. Returns the whole text if it contains
 * neither.
 */
export function extractLink(text: string, readerUrl: string): string {
  if (isAbsoluteUrl(text)) return text
  const shortLink = isShortLink(text) ? /\S+\/link\/\S+/i.exec(text)?.[0] : undefined
  const candidate = shortLink ?? text
  if (isAbsoluteUrl(candidate) || !readerUrl || !candidate.includes(readerUrl)) return candidate
  return candidate.slice(candidate.indexOf(readerUrl)).trim().split(/\s/)[0] ?? ''
}

/** Returns the link with these query parameters. An empty value removes the parameter. */
export function setQueryParameters(link: string, parameters: Record<string, string | null>): string {
  const url = new URL(link)
  for (const [name, value] of Object.entries(parameters)) {
    if (value) url.searchParams.set(name, value)
    else url.searchParams.delete(name)
  }
  return url.href
}

export const getQueryParameters = (link: string): Record<string, string> =>
  Object.fromEntries(new URL(link).searchParams)
