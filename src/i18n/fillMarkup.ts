import { escapeText, safeLink } from '@/core/SafeMarkup'
import { sanitize } from '@/core/sanitize'

/** What stands in a text for a word in angle brackets: a value or a link. */
export type MarkupWord = string | number | { text: string; href: string }

function toMarkup(word: MarkupWord): string {
  if (typeof word !== 'object') return escapeText(String(word))
  const text = escapeText(word.text)
  const address = safeLink(word.href)
  if (!address) return text
  const target = address.startsWith('mailto:') ? '' : ' target="_blank" rel="noopener noreferrer"'
  return `<a href="${escapeText(address)}"${target}>${text}</a>`
}

/** Markup in which the first `<name>` of each word has given way to its value. */
export const fillMarkup = (markup: string, words: Record<string, MarkupWord>): string =>
  sanitize(
    Object.entries(words).reduce(
      (filled, [name, word]) => filled.replace(`<${name}>`, () => toMarkup(word)),
      markup,
    ),
  )
