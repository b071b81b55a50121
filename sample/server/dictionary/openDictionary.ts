import { findMostSimilar } from '@/dictionary/offline/rankDefinitions'
import { getIndexStem } from '@/dictionary/offline/OfflineDictionaryEngine'
import { toTerms } from '../../library/dictionary/createDictionaryFiles'
import { readArticles, readForms, readWords, type WordRecord } from '../../library/dictionary/readDictionary'

export interface Dictionary {
  /** The records of a word, or of the word whose form it is; the nearest word first. */
  findWords(text: string): WordRecord[]
  translate(text: string, from: string, to: string): string | undefined
  findArticle(text: string): { word: string; text: string } | undefined
}

/** In characters; the time to look for the end of a word grows with their square. */
const longestSentence = 500

const normalize = (text: string): string =>
  text
    .slice(0, longestSentence)
    .trim()
    .toLowerCase()
    .replace(/^[^\p{L}]+|[^\p{L}]+$/gu, '')
    .replace(/[’']s$/, '')
    .replaceAll('’', "'")

/** The words of the sample works. */
export function openDictionary(): Dictionary {
  const words = readWords()
  const forms = readForms()
  const articles = readArticles()
  const byTerm = new Map<string, WordRecord[]>()
  const byStem = new Map<string, WordRecord[]>()
  const add = (map: Map<string, WordRecord[]>, key: string, record: WordRecord): void => {
    const records = map.get(key) ?? []
    if (!records.includes(record)) map.set(key, [...records, record])
  }
  for (const record of words) {
    for (const term of [record.word, ...(forms.get(record.word) ?? [])].flatMap(toTerms)) {
      add(byTerm, term, record)
      add(byStem, getIndexStem(term), record)
    }
  }

  function findAll(text: string): WordRecord[] {
    const asked = normalize(text)
    const term = asked.toUpperCase()
    const found = byTerm.get(term) ?? byStem.get(getIndexStem(term)) ?? []
    const nearest = findMostSimilar(
      asked,
      found.map(({ word }) => ({ id: word })),
    )
    return found.filter(({ word }) => word === nearest?.id)
  }

  return {
    findWords: findAll,
    translate(text, from, to) {
      const asked = normalize(text)
      const [record] =
        from === 'en'
          ? findAll(text)
          : words.filter(({ translations }) => translations[from]?.toLowerCase() === asked)
      return record?.translations[to] || undefined
    },
    findArticle(text) {
      const word = [normalize(text), findAll(text)[0]?.word ?? ''].find((name) => articles.has(name))
      return word === undefined ? undefined : { word, text: articles.get(word) ?? '' }
    },
  }
}
