import type { Directive } from 'vue'
import { parseUrl } from '@/core/parseUrl'

declare const isSafe: unique symbol

/**
 * Markup that was sanitized or escaped. `v-html` accepts no other text: `npm run check` reports it. Code that builds
 * markup from safe parts can mark the result with `as SafeMarkup`.
 */
export type SafeMarkup = '' | (string & { readonly [isSafe]: true })

declare module 'vue' {
  interface GlobalDirectives {
    vHtml: Directive<Element, SafeMarkup>
  }
}

const htmlEntities: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

/** Escapes a text for use in markup, between tags or in a quoted attribute. */
export const escapeText = (text: string): SafeMarkup =>
  text.replace(/[&<>"']/g, (character) => htmlEntities[character] ?? character) as SafeMarkup

/** Whether the URL has the same origin as `base` and is in its folder. */
function isInFolder(url: URL, base: string): boolean {
  const parent = base ? parseUrl(base) : undefined
  if (!parent || url.origin !== parent.origin) return false
  return `${url.pathname}/`.startsWith(parent.pathname.replace(/\/*$/, '/'))
}

/**
 * Returns the link if it is safe to open (http, https or mailto), else undefined.
 * With `bases`, only http and https URLs below one of them are accepted.
 */
export function safeLink(link: string, bases?: string[]): string | undefined {
  const url = parseUrl(link)
  if (!url || !['http:', 'https:', 'mailto:'].includes(url.protocol)) return undefined
  if (bases && (url.protocol === 'mailto:' || !bases.some((base) => isInFolder(url, base)))) return undefined
  return link
}

/** Returns the link if it leads to a web page (http or https), else undefined. */
export const safeWebLink = (link: string): string | undefined =>
  link !== '' && /^https?:$/.test(parseUrl(link)?.protocol ?? '') ? link : undefined
