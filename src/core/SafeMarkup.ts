import { parseUrl } from '@/core/parseUrl'

const entities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

/** Makes a value safe to stand inside markup, between tags or in a quoted attribute. */
export const escapeText = (text: string): string => text.replace(/[&<>"']/g, (sign) => entities[sign] ?? sign)

function isUnder(url: URL, base: string): boolean {
  const parent = base ? parseUrl(base) : undefined
  if (!parent || url.origin !== parent.origin) return false
  return `${url.pathname}/`.startsWith(parent.pathname.replace(/\/*$/, '/'))
}

/**
 * The address itself when a link may lead there, otherwise nothing.
 * With `bases` only http(s) addresses under one of them are let through.
 */
export function safeLink(address: string, bases?: string[]): string | undefined {
  const url = parseUrl(address)
  if (!url || !['http:', 'https:', 'mailto:'].includes(url.protocol)) return undefined
  if (bases && (url.protocol === 'mailto:' || !bases.some((base) => isUnder(url, base)))) return undefined
  return address
}

/** The address when it leads to a page of the web, otherwise nothing. */
export const safeWebLink = (address: string): string | undefined =>
  address !== '' && /^https?:$/.test(parseUrl(address)?.protocol ?? '') ? address : undefined
