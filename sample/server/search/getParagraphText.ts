const entities: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', nbsp: '\u00A0' }
const withoutContent = /^(?:br|hr|img|input|wbr)$/

const decode = (text: string): string =>
  text.replace(/&(\w+);/g, (all, name: string) => entities[name] ?? all)

/** The words of a published paragraph: without its notes, and without what was added to its text. */
export function getParagraphText(markup: string): string {
  let text = ''
  let depthLeftOut = 0
  for (const [, closing, name = '', attributes = '', words = ''] of markup.matchAll(
    /<(\/?)([a-z][\w-]*)((?:"[^"]*"|[^">])*)>|([^<]+)/gi,
  )) {
    if (!name) {
      if (!depthLeftOut) text += decode(words)
    } else if (withoutContent.test(name)) {
      if (!depthLeftOut && !name.startsWith('i')) text += '\n'
    } else if (closing) {
      if (depthLeftOut) depthLeftOut -= 1
    } else if (depthLeftOut || name === 'aside' || /\sdata-meta(?=[\s=/]|$)/.test(attributes)) {
      if (!depthLeftOut) text += ' '
      depthLeftOut += 1
    }
  }
  return text
}
