const invalidInXml = /[\0-\x08\v\f\x0E-\x1F\uFFFD-\uFFFF]|\p{Surrogate}/gu
const discouragedInXml = /[\x7F-\x84\x86-\x9F]|\p{Noncharacter_Code_Point}/gu

/** Removes characters that XML forbids, and optionally those that it discourages. */
export function removeXMLInvalidChars(text?: string | null, removeDiscouraged = false): string {
  const valid = (text ?? '').replace(invalidInXml, '')
  return removeDiscouraged ? valid.replace(discouragedInXml, '') : valid
}

/**
 * Replaces each straight quote with an opening or a closing one, in turn. Quotes that are already typographic do not
 * change, but they count as one of the turns.
 */
const replaceQuotes = (
  text: string,
  pattern: RegExp,
  straight: string,
  [opening, closing]: [string, string],
): string => {
  let count = 0
  return text.replace(pattern, (quote) => {
    const typographic = count++ % 2 ? closing : opening
    return quote === straight ? typographic : quote
  })
}

/** Replaces straight quotes with typographic ones. */
export const replaceWithSmartQuotes = (text: string): string =>
  replaceQuotes(replaceQuotes(text, /['‘’]/g, "'", ['‘', '’']), /["“”]/g, '"', ['“', '”'])

/** Returns the text of simple markup without parsing it. */
export const extractContentByRegExp = (markup: string): string =>
  markup.replace(/<[^>]*>/g, (tag) => (tag === '<br>' || tag === '<hr>' ? ' ' : '')).replace(/\s{2,}/g, ' ')
