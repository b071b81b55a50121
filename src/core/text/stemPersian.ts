import { removeArabicDiacritics } from '@/core/text/replaceArabicDiacritic'

const endingOf = (...endings: string[]): RegExp => new RegExp(`(?:${endings.join('|')})$`)

const fourLetters = endingOf(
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
const threeLetters = endingOf('هاي', 'های', 'اند', 'ايم', 'ایم', 'شان')
const plural = endingOf('ان')
const beforePlural = endingOf('ى', 'گ', 'م', 'ت', 'ر', 'ش')
const relation = endingOf('ی', 'ي')
const twoLetters = endingOf('ها', 'ین', 'ين', 'ات', 'هء', 'اش', 'تر', 'را', 'ون', 'ام')
const oneLetter = endingOf('ه', 'ی', 'ي', 'م', 'ت', 'ش')

const withoutKasra = (word: string): string => (word.length >= 5 ? word.replace(/\u0650$/, '') : word)

function withoutPlural(word: string): string {
  const singular = word.replace(plural, '')
  if (singular.length < 4 || !beforePlural.test(singular)) return singular
  const shorter = singular.slice(0, -1)
  return shorter.length < 4 ? shorter : shorter.replace(relation, '')
}

function withoutEnding(word: string): string {
  if (word.length >= 8 && fourLetters.test(word)) return word.slice(0, -4)
  if (word.length >= 7 && threeLetters.test(word)) return word.slice(0, -3)
  if (word.length >= 6 && plural.test(word)) return withoutPlural(word)
  if (word.length >= 6 && twoLetters.test(word)) return word.slice(0, -2)
  return word.length >= 4 ? word.replace(oneLetter, '') : word
}

export const stemPersian = (word: string): string =>
  withoutKasra(withoutEnding(removeArabicDiacritics(withoutKasra(word))))
