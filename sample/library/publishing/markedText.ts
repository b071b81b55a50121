const tokens = /\*|\[\^\w+\]|\s+|[^\s*[]+|\[/g

/** Text as a browser writes it. */
export const escapeText = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('\u00A0', '&nbsp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

export const escapeAttribute = (text: string): string => escapeText(text).replaceAll('"', '&quot;')

/** The words of a marked text as a reader sees them. */
export const plainText = (marked: string): string => marked.replace(/\*|\[\^\w+\]/g, '')

/**
 * The markup of a marked text: every piece of a word in a span with the word's number.
 * A footnote mark moves behind its word, which it would cut in two otherwise.
 */
export function wordMarkup(marked: string, noteMarkup: (label: string) => string): string {
  let markup = ''
  let word = 0
  let isEmphasised = false
  let notes = ''
  for (const [token] of marked.matchAll(tokens)) {
    if (token === '*') {
      markup += isEmphasised ? '</em>' : '<em>'
      isEmphasised = !isEmphasised
    } else if (token.startsWith('[^')) {
      notes += noteMarkup(token.slice(2, -1))
    } else if (/^\s/.test(token)) {
      markup += notes + token
      notes = ''
      word += 1
    } else {
      markup += `<span data-wi="${word}">${escapeText(token)}</span>`
    }
  }
  return markup + notes
}
