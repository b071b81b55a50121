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

/** Letters that look alike, and are typed for each other. */
const sameLetters: [RegExp, string][] = [
  [/ß/g, 'ss'],
  [/[\u06CC\u0649]/g, '\u064A'],
  [/\u06A9/g, '\u0643'],
  [/\u0629/g, '\u0647'],
  [/\u0640/g, ''],
  [/’/g, "'"],
]

const unify = (word: string): string =>
  sameLetters.reduce((unified, [letters, letter]) => unified.replace(letters, letter), word.toLowerCase())

const withoutAccents = (word: string): string =>
  word
    .normalize('NFD')
    .replace(/\p{M}+/gu, '')
    .normalize('NFC')

/** A word as it is compared letter by letter. */
export const normalizeWord = (word: string): string => withoutAccents(unify(word))

/**
 * Under what a word is found. Accents tell a stemmer where a word ends, so they go after it; who types none
 * finds the word by the stem of its plain letters.
 */
export function getQueryTerms(word: string, language: string): string[] {
  // A stemmer would make "it" of "it's".
  if (/['’]/.test(word)) return [normalizeWord(word)]
  const stem = stemmers.get(language) ?? ((whole: string) => whole)
  const unified = unify(word)
  return [...new Set([withoutAccents(stem(unified)), withoutAccents(stem(withoutAccents(unified)))])].filter(
    Boolean,
  )
}

/** What stands before "'s" in them owns nothing. */
const contractions = new Set(
  "he's here's how's it's let's she's that's there's what's where's who's".split(' '),
)

/** A word of a text is found under its own terms, and what belongs to somebody also under the owner's. */
export function getTextTerms(word: string, language: string): string[] {
  const folded = normalizeWord(word)
  const isOwned = folded.endsWith("'s") && !contractions.has(folded)
  return [...getQueryTerms(word, language), ...(isOwned ? getQueryTerms(word.slice(0, -2), language) : [])]
}

/** Only English words hold apostrophes; elsewhere these stand between two words. */
export const splitWords = (text: string, language?: string): string[] =>
  text.match(
    language === 'en' ? /[\p{L}\p{M}\p{N}]+(?:['’][\p{L}\p{M}\p{N}]+)*/gu : /[\p{L}\p{M}\p{N}]+/gu,
  ) ?? []

type Script = 'Arabic' | 'Cyrillic' | 'Latin'

const scripts: [Script, RegExp][] = [
  ['Arabic', /\p{Script=Arabic}/u],
  ['Cyrillic', /\p{Script=Cyrillic}/u],
]

export const detectScript = (text: string): Script =>
  scripts.find(([, letters]) => letters.test(text))?.[0] ?? 'Latin'

const scriptOfLanguage: Partial<Record<string, Script>> = {
  ar: 'Arabic',
  fa: 'Arabic',
  ru: 'Cyrillic',
}

export const usesScript = (language: string, script: Script): boolean =>
  (scriptOfLanguage[language] ?? 'Latin') === script
