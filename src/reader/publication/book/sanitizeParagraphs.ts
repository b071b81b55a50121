import { sanitize } from '@/core/sanitize'
import { createDetachedElement } from '@/reader/text/createDetachedElement'

/** Word spans hold plain text only. They are made again where they are needed: without them cleaning is far faster. */
const wordSpan = /<span(?:\s(?!data-wi=)[^\s<>]*)*\sdata-wi=[^<>]*>([^<]*)<\/span>/g

/** With all its elements closed, a paragraph stays inside its own container. */
const close = (markup: string): string => createDetachedElement(markup).innerHTML

/** Cleans paragraphs together, which takes a fifth of the time that they take one by one. */
export function sanitizeParagraphs(markups: string[], clean = sanitize): string[] {
  const paragraphs = markups.map((markup) => markup.replace(wordSpan, '$1'))
  const joined = paragraphs.map((markup) => `<div>${close(markup)}</div>`).join('')
  const { children, childNodes } = createDetachedElement(clean(joined))
  const isWhole = children.length === markups.length && childNodes.length === markups.length
  return isWhole ? Array.from(children, ({ innerHTML }) => innerHTML) : paragraphs.map(clean)
}
