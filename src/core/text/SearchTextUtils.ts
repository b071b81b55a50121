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

const arabicScriptTools = {
  tokenizing: findArabicWords,
  getPhoneme: getArabicPhoneme,
}

const toolsByLanguage = new Map<string, LanguageTools>([
  [
    'en',
    {
      tokenizing: EnglishTextUtils.tokenizer,
      stemming: EnglishTextUtils.stemmer,
      stopWords: EnglishTextUtils.getStopWordsList(),
    },
  ],
  ['ar', { ...arabicScriptTools, stemming: stemArabic, stopWords: arabicStopWords }],
  ['fa', { ...arabicScriptTools, stemming: stemPersian, stopWords: persianStopWords }],
])

/**
 * Text functions for the search. Their rules depend on the language. Most functions have rules only for English, Arabic
 * and Persian.
 */
export const SearchTextUtils = {
  /** Languages and their scripts. All other languages are treated like `defaultLang` when words are counted. */
  languagesConfig: { ar: 'Arabic', fa: 'Arabic', fr: 'Latin', en: 'Latin', defaultLang: 'en' },

  /** Returns the words of a text, or the text itself if the language has no rule. */
  tokenizing: (text: string, language: string): string[] | string =>
    toolsByLanguage.get(language)?.tokenizing?.(text) ?? text,

  replaceDiacritic,

  /** Returns the stem of a word, or undefined if the language has no rule. */
  stemming: (word: string, language: string): string | undefined =>
    toolsByLanguage.get(language)?.stemming?.(word),

  /** Returns a code that words of similar sound share, or undefined if the language has no rule. */
  getPhoneme: (word: string, language: string): string | undefined =>
    toolsByLanguage.get(language)?.getPhoneme?.(word),

  /** Removes stop words: frequent words such as "the", which a search ignores. */
  filterByStopWords(words: string[], language: string): string[] {
    const stopWords = toolsByLanguage.get(language)?.stopWords
    return words.filter((word) => !stopWords?.has(replaceDiacritic(word.toLowerCase(), language)))
  },

  /** Returns the possible Arabic spellings of words in Latin letters. */
  generateWords: createArabicSpellings,
  parseSentences,
}
