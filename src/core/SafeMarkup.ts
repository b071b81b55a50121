import DOMPurify, { type Config } from 'dompurify'

const entities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

/** Makes a value safe to stand inside markup, between tags or in a quoted attribute. */
export const escapeText = (text: string): string => text.replace(/[&<>"']/g, (sign) => entities[sign] ?? sign)

const rules: Config = {
  ADD_ATTR: ['epub:type', 'dropcap-dummy', 'target'],
  // A sheet would restyle the whole page, a form could ask for a password in our name.
  FORBID_TAGS: ['style', 'form'],
}

/** Markup without anything that runs; classes, ids, directions and data attributes stay. */
export const sanitize = (markup: string): string => DOMPurify.sanitize(markup, rules)

function parseAddress(address: string): URL | undefined {
  try {
    return new URL(address, document.baseURI)
  } catch {
    return undefined
  }
}

function isUnder(url: URL, base: string): boolean {
  const parent = base ? parseAddress(base) : undefined
  if (!parent || url.origin !== parent.origin) return false
  return `${url.pathname}/`.startsWith(parent.pathname.replace(/\/*$/, '/'))
}

/**
 * The address itself when a link may lead there, otherwise nothing.
 * With `bases` only http(s) addresses under one of them are let through.
 */
export function safeLink(address: string, bases?: string[]): string | undefined {
  const url = parseAddress(address)
  if (!url || !['http:', 'https:', 'mailto:'].includes(url.protocol)) return undefined
  if (bases && (url.protocol === 'mailto:' || !bases.some((base) => isUnder(url, base)))) return undefined
  return address
}
