const tokens = /\*|\[\^\w+\]|\s+|(?:(?!\[\^\w+\])[^\s*])+/g

/** A footnote mark inside a word would cut it in two. */
const notesBehindWords = (marked: string): string => marked.replace(/((?:\[\^\w+\])+)([^\s[]+)/g, '$2$1')

/** Text as a browser writes it. */
export const escapeText = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('\u00A0', '&nbsp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

export const escapeAttribute = (text: string): string => escapeText(text).replaceAll('"', '&quot;')

/** The words of a marked text as a reader sees them. */
export const plainText = (marked: string): string => marked.replace(/\*|\[\^\w+\]/g, '')

/** The markup of a marked text: every piece of a word in a span with the word's number. */
export function wordMarkup(marked: string, noteMarkup: (label: string) => string): string {
  let markup = ''
  let word = -1
  let isInWord = false
  let isEmphasised = false
  for (const [token] of notesBehindWords(marked).matchAll(tokens)) {
    if (token === '*') {
      markup += isEmphasised ? '</em>' : '<em>'
      isEmphasised = !isEmphasised
    } else if (token.startsWith('[^')) {
      markup += noteMarkup(token.slice(2, -1))
      isInWord = false
    } else if (/^\s/.test(token)) {
      markup += token
      isInWord = false
    } else {
      if (!isInWord) word += 1
      isInWord = true
      markup += `<span data-wi="${word}">${escapeText(token)}</span>`
    }
  }
  return markup
}
