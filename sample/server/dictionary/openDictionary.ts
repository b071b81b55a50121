import { readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { stemmer } from 'stemmer'

const folder = resolve(import.meta.dirname, '../../library/dictionary')
const columns = ['ar', 'de', 'es', 'fa', 'fr', 'it', 'pt', 'ru']

export interface DictionaryEntry {
  word: string
  meaning: string
  synonyms: string[]
  /** By language; English is the word itself. */
  translations: Record<string, string>
}

const readLines = (name: string): string[] =>
  readFileSync(join(folder, name), 'utf8')
    .split('\n')
    .filter((line) => line && !line.startsWith('#'))

function readEntry(line: string): DictionaryEntry {
  const [word = '', , , meaning = '', synonyms = '', ...translated] = line.split('|')
  return {
    word,
    meaning,
    synonyms: synonyms.split('; ').filter(Boolean),
    translations: {
      en: word,
      ...Object.fromEntries(columns.map((language, index) => [language, translated[index] ?? ''])),
    },
  }
}

export interface Dictionary {
  /** The first sense of a word, or of the word whose form it is. */
  find(text: string): DictionaryEntry | undefined
  translate(text: string, from: string, to: string): string | undefined
  findArticle(text: string): { word: string; text: string } | undefined
}

const normalize = (text: string): string =>
  text
    .trim()
    .toLowerCase()
    .replace(/^[^\p{L}]+|[^\p{L}]+$/gu, '')
    .replace(/[’']s$/, '')

/** The words of the sample works. */
export function openDictionary(): Dictionary {
  const entries = readLines('words.txt').map(readEntry)
  const byWord = new Map(entries.toReversed().map((entry) => [entry.word, entry]))
  const byStem = new Map(entries.toReversed().map((entry) => [stemmer(entry.word), entry]))
  const headwords = new Map(
    readLines('forms.txt').flatMap((line) => {
      const [word = '', ...forms] = line.split(' ')
      return forms.map((form) => [form, word] as const)
    }),
  )
  const articles = new Map(
    readLines('articles.txt').map((line) => {
      const [word = '', text = ''] = line.split('|')
      return [word, { word, text }]
    }),
  )

  function find(text: string): DictionaryEntry | undefined {
    const asked = normalize(text)
    if (!asked) return undefined
    return byWord.get(headwords.get(asked) ?? asked) ?? byStem.get(stemmer(asked))
  }

  return {
    find,
    translate(text, from, to) {
      const entry =
        from === 'en'
          ? find(text)
          : entries.find(({ translations }) => translations[from]?.toLowerCase() === normalize(text))
      return entry?.translations[to] || undefined
    },
    findArticle: (text) => articles.get(normalize(text)) ?? articles.get(find(text)?.word ?? ''),
  }
}
