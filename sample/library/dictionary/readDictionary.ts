import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { StoredEntry } from '@/dictionary/offline/LearnersEntry'

/** An entry of the dictionary. A word with several parts of speech has several entries. */
export interface WordRecord {
  word: string
  partOfSpeech: string
  pronunciation: string
  meaning: string
  example: string
  synonyms: string[]
  /** By language. The English "translation" is the word itself. */
  translations: Record<string, string>
}

/** The languages of the last columns in "words.txt". */
const translationLanguages = ['ar', 'de', 'es', 'fa', 'fr', 'it', 'pt', 'ru']

const readSource = (name: string): string => readFileSync(join(import.meta.dirname, name), 'utf8')

const readLines = (name: string): string[] =>
  readSource(name)
    .split('\n')
    .filter((line) => line && !line.startsWith('#'))

function parseWordRecord(line: string): WordRecord {
  const [
    word = '',
    partOfSpeech = '',
    pronunciation = '',
    meaning = '',
    example = '',
    synonyms = '',
    ...translatedWords
  ] = line.split('|')
  const translations = translationLanguages.map((language, index) => [language, translatedWords[index] ?? ''])
  return {
    word,
    partOfSpeech,
    pronunciation,
    meaning,
    example,
    synonyms: synonyms.split('; ').filter(Boolean),
    translations: { en: word, ...Object.fromEntries(translations) },
  }
}

export const readWords = (): WordRecord[] => readLines('words.txt').map(parseWordRecord)

/** Returns the irregular forms of each word. */
export const readForms = (): Map<string, string[]> =>
  new Map(
    readLines('forms.txt').map((line) => {
      const [word = '', ...forms] = line.split(' ')
      return [word, forms]
    }),
  )

/** Returns the articles of the encyclopaedia, by headword. */
export const readArticles = (): Map<string, string> =>
  new Map(
    readLines('articles.txt').map((line) => {
      const [word = '', text = ''] = line.split('|')
      return [word, text]
    }),
  )

/** Returns the complete entries, which only some words have. */
export const readFullEntries = (): StoredEntry[] => JSON.parse(readSource('entries.json')) as StoredEntry[]
