import { stemmer as stemDanish } from '@orama/stemmers/danish'
import { stemmer as stemDutch } from '@orama/stemmers/dutch'
import { stemmer as stemFrench } from '@orama/stemmers/french'
import { stemmer as stemGerman } from '@orama/stemmers/german'
import { stemmer as stemItalian } from '@orama/stemmers/italian'
import { stemmer as stemPortuguese } from '@orama/stemmers/portuguese'
import { stemmer as stemRussian } from '@orama/stemmers/russian'
import { stemmer as stemSpanish } from '@orama/stemmers/spanish'
import { stem as stemEnglish } from 'porter2'
import { stemArabic } from '@/core/text/stemArabic'
import { stemPersian } from '@/core/text/stemPersian'

const stemmers = new Map<string, (word: string) => string>([
  ['ar', stemArabic],
  ['da', stemDanish],
  ['de', stemGerman],
  ['en', stemEnglish],
  ['es', stemSpanish],
  ['fa', stemPersian],
  ['fr', stemFrench],
  ['it', stemItalian],
  ['nl', stemDutch],
  ['pt', stemPortuguese],
  ['ru', stemRussian],
])

/** Letters that users often confuse, with their replacements. They are replaced both in books and in searches. */
const similarLetters: [RegExp, string][] = [
  [/ß/g, 'ss'],
  // Persian yeh and alef maksura → yeh
  [/[\u06CC\u0649]/g, '\u064A'],
  // Persian kaf → Arabic kaf
  [/\u06A9/g, '\u0643'],
  // Teh marbuta → heh
  [/\u0629/g, '\u0647'],
  // Tatweel, which only stretches a word
  [/\u0640/g, ''],
  [/’/g, "'"],
]

const replaceSimilarLetters = (word: string): string =>
  similarLetters.reduce(
    (replaced, [letters, replacement]) => replaced.replace(letters, replacement),
    word.toLowerCase(),
  )

const removeAccents = (word: string): string =>
  word
    .normalize('NFD')
    .replace(/\p{M}+/gu, '')
    .normalize('NFC')

/** Removes accents, capital letters and other differences of spelling that a search ignores. */
export const normalizeWord = (word: string): string => removeAccents(replaceSimilarLetters(word))

/**
 * Returns the terms for a word of a search. Usually, this is one term, the word's stem without accents. Users may enter
 * a word without its accents, for which a stemmer can return another stem. So that stem is a term, too.
 */
export function getQueryTerms(word: string, language: string): string[] {
  // A stemmer would change "it's" to "it".
  if (/['’]/.test(word)) return [normalizeWord(word)]
  const getStem = stemmers.get(language) ?? ((unchanged: string) => unchanged)
  const withAccents = replaceSimilarLetters(word)
  const stems = [removeAccents(getStem(withAccents)), removeAccents(getStem(removeAccents(withAccents)))]
  return [...new Set(stems)].filter(Boolean)
}

/** In these words, "'s" means "is" or "us". In all others, it is a possessive. */
const contractions = new Set(
  "he's here's how's it's let's she's that's there's what's where's who's".split(' '),
)

/** Returns the terms under which a word of a book is found. A search for "Nora" also finds "Nora's". */
export function getTextTerms(word: string, language: string): string[] {
  const normalized = normalizeWord(word)
  const isPossessive = normalized.endsWith("'s") && !contractions.has(normalized)
  return [
    ...getQueryTerms(word, language),
    ...(isPossessive ? getQueryTerms(word.slice(0, -2), language) : []),
  ]
}

/**
 * Returns the words of a text. An apostrophe can be part of an English word. In other languages, it separates two
 * words.
 */
export const splitWords = (text: string, language?: string): string[] =>
  text.match(
    language === 'en' ? /[\p{L}\p{M}\p{N}]+(?:['’][\p{L}\p{M}\p{N}]+)*/gu : /[\p{L}\p{M}\p{N}]+/gu,
  ) ?? []

type Script = 'Arabic' | 'Cyrillic' | 'Latin'

const scriptPatterns: [Script, RegExp][] = [
  ['Arabic', /\p{Script=Arabic}/u],
  ['Cyrillic', /\p{Script=Cyrillic}/u],
]

/** Returns "Latin" if the text contains no Arabic or Cyrillic letters. */
export const detectScript = (text: string): Script =>
  scriptPatterns.find(([, letters]) => letters.test(text))?.[0] ?? 'Latin'

/** The scripts of the languages that do not use the Latin one. */
const scriptsByLanguage: Partial<Record<string, Script>> = {
  ar: 'Arabic',
  fa: 'Arabic',
  ru: 'Cyrillic',
}

export const usesScript = (language: string, script: Script): boolean =>
  (scriptsByLanguage[language] ?? 'Latin') === script
