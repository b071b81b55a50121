import { parseUrl } from '@/core/parseUrl'

const SHORT_PATH = '/link/'

export const isShortLink = (text: string): boolean => text.includes(SHORT_PATH)

/** Safari knows `URL.canParse` since its version 17. */
export const isLink = (text: string): boolean => parseUrl(text, null) !== undefined

/** The link in a text that was pasted with what stands around it. */
export function findTypedLink(text: string, readerUrl: string): string {
  if (isLink(text)) return text
  const [shortLink = text] = isShortLink(text) ? (/\S+\/link\/\S+/i.exec(text) ?? []) : []
  if (isLink(shortLink) || !readerUrl || !shortLink.includes(readerUrl)) return shortLink
  return shortLink.slice(shortLink.indexOf(readerUrl)).trim().split(/\s/)[0] ?? ''
}

/** An empty value takes the parameter away. */
export function withParameters(link: string, parameters: Record<string, string | null>): string {
  const url = new URL(link)
  for (const [name, value] of Object.entries(parameters)) {
    if (value) url.searchParams.set(name, value)
    else url.searchParams.delete(name)
  }
  return url.href
}

export const readParameters = (link: string): Record<string, string> =>
  Object.fromEntries(new URL(link).searchParams)
