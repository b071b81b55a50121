import { EnglishTextUtils } from '@/core/text/EnglishTextUtils'
import { getArabicPhoneme, findArabicWords } from '@/core/text/arabicScript'
import { createArabicSpellings } from '@/core/text/createArabicSpellings'
import { arabicStopWords } from '@/core/text/arabicStopWords'
import { parseSentences } from '@/core/text/parseSentences'
import { persianStopWords } from '@/core/text/persianStopWords'
import { replaceDiacritic } from '@/core/text/replaceDiacritic'
import { stemArabic } from '@/core/text/stemArabic'
import { stemPersian } from '@/core/text/stemPersian'

interface LanguageTools {
  tokenizing?: (text: string) => string[]
  stemming?: (word: string) => string
  getPhoneme?: (word: string) => string
  stopWords?: ReadonlySet<string>
}

const arabicScript = {
  tokenizing: findArabicWords,
  getPhoneme: getArabicPhoneme,
}

const tools = new Map<string, LanguageTools>([
  [
    'en',
    {
      tokenizing: EnglishTextUtils.tokenizer,
      stemming: EnglishTextUtils.stemmer,
      stopWords: EnglishTextUtils.getStopWordsList(),
    },
  ],
  ['ar', { ...arabicScript, stemming: stemArabic, stopWords: arabicStopWords }],
  ['fa', { ...arabicScript, stemming: stemPersian, stopWords: persianStopWords }],
])

/** Text tools that know languages; without a rule for the language a text comes back as it is. */
export const SearchTextUtils = {
  languagesConfig: { ar: 'Arabic', fa: 'Arabic', fr: 'Latin', en: 'Latin', defaultLang: 'en' },

  tokenizing: (text: string, language: string): string[] | string =>
    tools.get(language)?.tokenizing?.(text) ?? text,

  replaceDiacritic,

  stemming: (word: string, language: string): string | undefined => tools.get(language)?.stemming?.(word),

  getPhoneme: (word: string, language: string): string | undefined => tools.get(language)?.getPhoneme?.(word),

  filterByStopWords: (words: string[], language: string): string[] =>
    words.filter(
      (word) => !tools.get(language)?.stopWords?.has(replaceDiacritic(word.toLowerCase(), language)),
    ),

  generateWords: createArabicSpellings,
  parseSentences,
}
