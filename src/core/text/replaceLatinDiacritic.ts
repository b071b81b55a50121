export const QUOTATION_MARKS = "'«»‘’‚‛„‟‹›「」『』〝〞〟﹁﹂﹃﹄＂＇｢｣"

const quotationMark = new RegExp(`[${QUOTATION_MARKS}]`, 'g')

const plainLetters: [RegExp, string][] = [
  [/[\u00C0-\u00C6]/g, 'A'],
  [/[\u00E0-\u00E6]/g, 'a'],
  [/[\u00C8-\u00CB]/g, 'E'],
  [/[\u00E8-\u00EB]/g, 'e'],
  [/[\u00CC-\u00CF]/g, 'I'],
  [/[\u00EC-\u00EF]/g, 'i'],
  [/[\u00D2-\u00D8]/g, 'O'],
  [/[\u00F2-\u00F8]/g, 'o'],
  [/[\u00D9-\u00DC]/g, 'U'],
  [/[\u00F9-\u00FC]/g, 'u'],
  [/[\u00DD\u0178]/g, 'Y'],
  [/[\u00FD\u00FF]/g, 'y'],
  [/[\u00D1\u1E44]/g, 'N'],
  [/[\u00F1\u1E45]/g, 'n'],
  [/\u00C7/g, 'C'],
  [/\u00E7/g, 'c'],
]

/** Replaces accented Latin letters with plain ones, and removes quotation marks. */
export const replaceLatinDiacritic = (text: string): string =>
  plainLetters.reduce(
    (result, [accented, plain]) => result.replace(accented, plain),
    text.normalize('NFC').replace(quotationMark, ''),
  )
