import type { SafeMarkup } from '@/core/SafeMarkup'
import { sanitize } from '@/core/sanitize'
import { createDetachedElement } from '@/reader/text/createDetachedElement'

/**
 * Matches the span around a word, which contains only plain text. Sanitizing is much faster without these spans. Where
 * they are needed, `ContentDecorator.wrapWords` adds them again.
 */
const wordSpan = /<span(?:\s(?!data-wi=)[^\s<>]*)*\sdata-wi=[^<>]*>([^<]*)<\/span>/g

/** Closes all elements, so that the paragraph cannot extend beyond the `<div>` around it. */
const closeElements = (markup: string): string => createDetachedElement(markup).innerHTML

/** Sanitizes several paragraphs in one call, which takes a fifth of the time of separate calls. */
export function sanitizeParagraphs(markups: string[], sanitizeMarkup = sanitize): SafeMarkup[] {
  const paragraphs = markups.map((markup) => markup.replace(wordSpan, '$1'))
  const joined = paragraphs.map((markup) => `<div>${closeElements(markup)}</div>`).join('')
  const { children, childNodes } = createDetachedElement(sanitizeMarkup(joined))
  // If the markup of a paragraph has changed the structure of the others, each is sanitized separately.
  const areStillSeparate = children.length === markups.length && childNodes.length === markups.length
  return areStillSeparate
    ? Array.from(children, ({ innerHTML }) => innerHTML as SafeMarkup)
    : paragraphs.map(sanitizeMarkup)
}
