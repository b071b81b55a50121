const notInXml = /[\0-\x08\v\f\x0E-\x1F\uFFFD-\uFFFF]|\p{Surrogate}/gu
const discouragedInXml = /[\x7F-\x84\x86-\x9F]|\p{Noncharacter_Code_Point}/gu

/** Takes out what an XML document must not hold, on request also what it should not hold. */
export function removeXMLInvalidChars(text?: string | null, removeDiscouraged = false): string {
  const valid = (text ?? '').replace(notInXml, '')
  return removeDiscouraged ? valid.replace(discouragedInXml, '') : valid
}

const alternate = (
  text: string,
  family: RegExp,
  straight: string,
  [opening, closing]: [string, string],
): string => {
  let count = 0
  return text.replace(family, (mark) => {
    const typographic = count++ % 2 ? closing : opening
    return mark === straight ? typographic : mark
  })
}

/** Turns straight quotes into typographic ones, in turn opening and closing. */
export const replaceWithSmartQuotes = (text: string): string =>
  alternate(alternate(text, /['‘’]/g, "'", ['‘', '’']), /["“”]/g, '"', ['“', '”'])

/** The text of simple markup, for what has no element yet. */
export const extractContentByRegExp = (markup: string): string =>
  markup.replace(/<[^>]*>/g, (tag) => (tag === '<br>' || tag === '<hr>' ? ' ' : '')).replace(/\s{2,}/g, ' ')
