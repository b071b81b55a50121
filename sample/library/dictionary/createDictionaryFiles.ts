import { groupBy } from 'es-toolkit'
import { DEFINITIONS_FILE, getIndexLetter, getIndexStem } from '@/dictionary/offline/OfflineDictionaryEngine'
import type { ShortRecord } from '@/dictionary/offline/LearnersEntry'
import { type IndexEntry, PLAIN_FAMILY, STEM_FAMILY } from '@/dictionary/offline/wordIndex'

const encoder = new TextEncoder()

/** As they are looked up, with and without the apostrophe that a selection loses. */
export const toTerms = (word: string): string[] => [
  ...new Set([word, word.replace(/['’]/g, '')].map((term) => term.toUpperCase())),
]

/** Of equal terms the last one is read first, so the records of a word stand there from the last to the first. */
const compareEntries = ([a, startOfA]: IndexEntry, [b, startOfB]: IndexEntry): number =>
  a < b ? -1 : a > b ? 1 : startOfB - startOfA

function toIndexFiles(family: string, entries: { letter: string; entry: IndexEntry }[]): [string, string][] {
  return Object.entries(groupBy(entries, ({ letter }) => letter)).map(([letter, items]) => {
    const different = new Map(items.map(({ entry }) => [entry.join(' '), entry]))
    return [
      `index_${family}_${letter}.json`,
      JSON.stringify([...different.values()].toSorted(compareEntries)),
    ]
  })
}

/** The files of a dictionary by their names: the records, and where those of each term stand. */
export function createDictionaryFiles(
  records: readonly ShortRecord[],
  getForms: (id: string) => readonly string[] = () => [],
): [name: string, content: string][] {
  let end = 0
  const terms = records.flatMap((record) => {
    const start = end
    end += encoder.encode(JSON.stringify(record)).length
    const range: [number, number] = [start, end]
    return [record.id, ...getForms(record.id)]
      .flatMap(toTerms)
      .map((term) => ({ term, letter: getIndexLetter(term), range }))
  })
  const createIndex = (family: string, toKey: (term: string) => string) =>
    toIndexFiles(
      family,
      terms.map(({ term, letter, range }) => ({ letter, entry: [toKey(term), ...range] })),
    )
  return [
    [DEFINITIONS_FILE, records.map((record) => JSON.stringify(record)).join('')],
    ...createIndex(PLAIN_FAMILY, (term) => term),
    ...createIndex(STEM_FAMILY, getIndexStem),
  ]
}
