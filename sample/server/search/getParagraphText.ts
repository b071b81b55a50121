const entities: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', nbsp: '\u00A0' }
/** Elements that have no closing tag. */
const voidElements = /^(?:br|hr|img|input|wbr)$/
const lineBreaks = /^(?:br|hr|wbr)$/
const tagsAndTexts = /<(\/?)([a-z][\w-]*)((?:"[^"]*"|[^">])*)>|([^<]+)/gi

const decodeEntities = (text: string): string =>
  text.replace(/&(\w+);/g, (entity, name: string) => entities[name] ?? entity)

/**
 * Returns the text of a published paragraph, without footnotes and other additions. It must have the same words as in
 * the reader, because their offsets are used there.
 */
export function getParagraphText(markup: string): string {
  let text = ''
  /** Inside a footnote or another addition: how many elements are open, including the addition itself. Otherwise 0. */
  let skippedDepth = 0
  for (const [, closing, name = '', attributes = '', content = ''] of markup.matchAll(tagsAndTexts)) {
    if (!name) {
      if (!skippedDepth) text += decodeEntities(content)
    } else if (voidElements.test(name)) {
      if (!skippedDepth && lineBreaks.test(name)) text += '\n'
    } else if (closing) {
      if (skippedDepth) skippedDepth -= 1
    } else if (skippedDepth || name === 'aside' || /\sdata-meta(?=[\s=/]|$)/.test(attributes)) {
      if (!skippedDepth) text += ' '
      skippedDepth += 1
    }
  }
  return text
}
