import { stemmer as porterStem } from 'stemmer'
import { replaceLatinDiacritic } from '@/core/text/replaceLatinDiacritic'
import { splitByWords } from '@/core/text/splitByWords'

const stopWords = new Set(
  `a an and are as at be but by for if in into is it no not of on or
  such that the their then there these they this to was will with`.split(/\s+/),
)

export const EnglishTextUtils = {
  splitByWords,
  replaceDiacritic: replaceLatinDiacritic,
  tokenizer: (text: string): string[] => splitByWords(text).map((word) => word.toLowerCase()),
  stemmer: (word: string): string => (word.length < 3 ? word : porterStem(word.toLowerCase()) || word),
  getStopWordsList: (): ReadonlySet<string> => stopWords,
}
