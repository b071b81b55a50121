import { escapeText, safeLink, type SafeMarkup } from '@/core/SafeMarkup'
import { sanitize } from '@/core/sanitize'

/** The text or link that replaces a placeholder, such as `<termsOfUse>`. */
export type PlaceholderValue = string | number | { text: string; href: string }

function toMarkup(value: PlaceholderValue): string {
  if (typeof value !== 'object') return escapeText(String(value))
  const text = escapeText(value.text)
  const link = safeLink(value.href)
  if (!link) return text
  const target = link.startsWith('mailto:') ? '' : ' target="_blank" rel="noopener noreferrer"'
  return `<a href="${escapeText(link)}"${target}>${text}</a>`
}

/** For each name in `values`, replaces the first `<name>` in the markup with its value. Sanitizes the result. */
export const fillPlaceholders = (markup: string, values: Record<string, PlaceholderValue>): SafeMarkup =>
  sanitize(
    Object.entries(values).reduce(
      (filled, [name, value]) => filled.replace(`<${name}>`, () => toMarkup(value)),
      markup,
    ),
  )
