import { removeArabicDiacritics } from '@/core/text/replaceArabicDiacritic'

const createEndingPattern = (...endings: string[]): RegExp => new RegExp(`(?:${endings.join('|')})$`)

// Endings of four, three, two and one letter. The longer the ending, the longer a word must be to lose it.
const endingsOfFour = createEndingPattern(
  'ترین',
  'آباد',
  'ترين',
  'گيري',
  'هايي',
  'هایی',
  'گیری',
  'سازي',
  'سازی',
  'ريزي',
  'ریزی',
  'بندي',
  'بندی',
  'باره',
)
const endingsOfThree = createEndingPattern('هاي', 'های', 'اند', 'ايم', 'ایم', 'شان')
const pluralEnding = createEndingPattern('ان')
const letterBeforePlural = createEndingPattern('ى', 'گ', 'م', 'ت', 'ر', 'ش')
const relativeEnding = createEndingPattern('ی', 'ي')
const endingsOfTwo = createEndingPattern('ها', 'ین', 'ين', 'ات', 'هء', 'اش', 'تر', 'را', 'ون', 'ام')
const endingsOfOne = createEndingPattern('ه', 'ی', 'ي', 'م', 'ت', 'ش')

/** Removes the vowel mark kasra (U+0650) from the end of a word. */
const removeKasra = (word: string): string => (word.length >= 5 ? word.replace(/\u0650$/, '') : word)

function removePlural(word: string): string {
  const singular = word.replace(pluralEnding, '')
  if (singular.length < 4 || !letterBeforePlural.test(singular)) return singular
  const shorter = singular.slice(0, -1)
  return shorter.length < 4 ? shorter : shorter.replace(relativeEnding, '')
}

function removeEnding(word: string): string {
  if (word.length >= 8 && endingsOfFour.test(word)) return word.slice(0, -4)
  if (word.length >= 7 && endingsOfThree.test(word)) return word.slice(0, -3)
  if (word.length >= 6 && pluralEnding.test(word)) return removePlural(word)
  if (word.length >= 6 && endingsOfTwo.test(word)) return word.slice(0, -2)
  return word.length >= 4 ? word.replace(endingsOfOne, '') : word
}

export const stemPersian = (word: string): string =>
  removeKasra(removeEnding(removeArabicDiacritics(removeKasra(word))))
