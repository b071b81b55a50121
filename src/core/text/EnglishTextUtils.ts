import { stemmer as porterStem } from 'stemmer'
import { QUOTATION_MARKS, replaceLatinDiacritic } from '@/core/text/replaceLatinDiacritic'

const notInWord = new RegExp(`[^\\p{Script=Latin}0-9${QUOTATION_MARKS}-]+`, 'gu')

const stopWords = new Set(
  `a an and are as at be but by for if in into is it no not of on or
  such that the their then there these they this to was will with`.split(/\s+/),
)

/** Splits at everything but Latin letters, digits, quotation marks and the hyphens inside a word. */
const splitByWords = (text: string): string[] =>
  text
    .replace(notInWord, ' ')
    .replace(/(^| )-/g, ' ')
    .split(/\s+/)
    .filter(Boolean)

export const EnglishTextUtils = {
  splitByWords,
  replaceDiacritic: replaceLatinDiacritic,
  tokenizer: (text: string): string[] => splitByWords(text).map((word) => word.toLowerCase()),
  stemmer: (word: string): string => (word.length < 3 ? word : porterStem(word.toLowerCase()) || word),
  getStopWordsList: (): ReadonlySet<string> => stopWords,
}
