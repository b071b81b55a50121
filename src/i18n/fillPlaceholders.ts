import { escapeText, safeLink } from '@/core/SafeMarkup'
import { sanitize } from '@/core/sanitize'

/** What stands in a text for a word in angle brackets: a value or a link. */
export type PlaceholderValue = string | number | { text: string; href: string }

function toMarkup(word: PlaceholderValue): string {
  if (typeof word !== 'object') return escapeText(String(word))
  const text = escapeText(word.text)
  const address = safeLink(word.href)
  if (!address) return text
  const target = address.startsWith('mailto:') ? '' : ' target="_blank" rel="noopener noreferrer"'
  return `<a href="${escapeText(address)}"${target}>${text}</a>`
}

/** Markup in which the first `<name>` of each word has given way to its value. */
export const fillPlaceholders = (markup: string, words: Record<string, PlaceholderValue>): string =>
  sanitize(
    Object.entries(words).reduce(
      (filled, [name, word]) => filled.replace(`<${name}>`, () => toMarkup(word)),
      markup,
    ),
  )
