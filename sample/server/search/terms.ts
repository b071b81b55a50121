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

/** Letters that look alike, so that users enter one for the other. They are replaced in texts and searches. */
const similarLetters: [RegExp, string][] = [
  [/ß/g, 'ss'],
  [/[\u06CC\u0649]/g, '\u064A'],
  [/\u06A9/g, '\u0643'],
  [/\u0629/g, '\u0647'],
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

/** Converts a word to the form in which words are compared. */
export const normalizeWord = (word: string): string => removeAccents(replaceSimilarLetters(word))

/**
 * Returns the terms under which a word is found: its stem, and the stem of the word without accents, because users
 * may enter it like that. Accents are removed from the first stem only afterwards, because a stemmer needs them.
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

/** Returns the terms for a word of a text. "Nora's" is also found by a search for "Nora". */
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

export const detectScript = (text: string): Script =>
  scriptPatterns.find(([, letters]) => letters.test(text))?.[0] ?? 'Latin'

/** Languages that do not use the Latin script. */
const scriptsByLanguage: Partial<Record<string, Script>> = {
  ar: 'Arabic',
  fa: 'Arabic',
  ru: 'Cyrillic',
}

export const usesScript = (language: string, script: Script): boolean =>
  (scriptsByLanguage[language] ?? 'Latin') === script
