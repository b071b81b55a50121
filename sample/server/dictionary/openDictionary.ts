import { getIndexStem } from '@/dictionary/offline/OfflineDictionaryEngine'
import { findMostSimilarEntry } from '@/dictionary/offline/rankDefinitions'
import { toIndexTerms } from '../../library/dictionary/createDictionaryFiles'
import { readArticles, readForms, readWords, type WordRecord } from '../../library/dictionary/readDictionary'

export interface Dictionary {
  /**
   * Finds the dictionary word that is most similar to a word or word form. Returns one record for each part of speech
   * of this word.
   */
  findWordRecords(text: string): WordRecord[]
  translate(text: string, from: string, to: string): string | undefined
  findArticle(text: string): { word: string; text: string } | undefined
}

/** In characters. Longer texts are cut off, because the running time of `normalizeText` can grow with their square. */
const maxTextLength = 500

/** Converts a text to lower case, and removes outer punctuation and a possessive "'s". */
const normalizeText = (text: string): string =>
  text
    .slice(0, maxTextLength)
    .trim()
    .toLowerCase()
    .replace(/^[^\p{L}]+|[^\p{L}]+$/gu, '')
    .replace(/[’']s$/, '')
    .replaceAll('’', "'")

function addRecord(map: Map<string, WordRecord[]>, key: string, record: WordRecord): void {
  const records = map.get(key) ?? []
  if (!records.includes(record)) map.set(key, [...records, record])
}

/** Reads the dictionary of the sample library, which contains the words of its books. */
export function openDictionary(): Dictionary {
  const words = readWords()
  const forms = readForms()
  const articles = readArticles()
  const recordsByTerm = new Map<string, WordRecord[]>()
  const recordsByStem = new Map<string, WordRecord[]>()
  for (const record of words) {
    for (const term of [record.word, ...(forms.get(record.word) ?? [])].flatMap(toIndexTerms)) {
      addRecord(recordsByTerm, term, record)
      addRecord(recordsByStem, getIndexStem(term), record)
    }
  }

  function findWordRecords(text: string): WordRecord[] {
    const normalized = normalizeText(text)
    const term = normalized.toUpperCase()
    const records = recordsByTerm.get(term) ?? recordsByStem.get(getIndexStem(term)) ?? []
    const mostSimilar = findMostSimilarEntry(
      normalized,
      records.map(({ word }) => ({ id: word })),
    )
    return records.filter(({ word }) => word === mostSimilar?.id)
  }

  return {
    findWordRecords,
    translate(text, from, to) {
      const normalized = normalizeText(text)
      const record =
        from === 'en'
          ? findWordRecords(text)[0]
          : words.find(({ translations }) => translations[from]?.toLowerCase() === normalized)
      return record?.translations[to] || undefined
    },
    findArticle(text) {
      // The text can be the title of an article itself, or another form of it, such as the plural.
      const word = [normalizeText(text), findWordRecords(text)[0]?.word ?? ''].find((name) =>
        articles.has(name),
      )
      return word === undefined ? undefined : { word, text: articles.get(word) ?? '' }
    },
  }
}
