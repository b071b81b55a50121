const tokens = /\*|\[\^\w+\]|\s+|(?:(?!\[\^\w+\])[^\s*])+/g

/** Moves footnote marks from inside a word to its end, because they would split the word in two. */
const moveNotesBehindWords = (marked: string): string => marked.replace(/((?:\[\^\w+\])+)([^\s[]+)/g, '$2$1')

/** Escapes text in the same way as `innerHTML` returns it. */
export const escapeText = (text: string): string =>
  text.replaceAll('&', '&amp;').replaceAll('\u00A0', '&nbsp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

export const escapeAttribute = (text: string): string => escapeText(text).replaceAll('"', '&quot;')

/** Removes the marks for emphasis and footnotes. */
export const toPlainText = (marked: string): string => marked.replace(/\*|\[\^\w+\]/g, '')

/**
 * Converts marked text to HTML. Each word is in a `<span>` with its number. If emphasis starts or ends inside a word,
 * the word has several spans with the same number.
 */
export function toWordMarkup(marked: string, createNoteMark: (label: string) => string): string {
  let markup = ''
  let word = -1
  let isInWord = false
  let isEmphasised = false
  for (const [token] of moveNotesBehindWords(marked).matchAll(tokens)) {
    if (token === '*') {
      markup += isEmphasised ? '</em>' : '<em>'
      isEmphasised = !isEmphasised
    } else if (token.startsWith('[^')) {
      markup += createNoteMark(token.slice(2, -1))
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
