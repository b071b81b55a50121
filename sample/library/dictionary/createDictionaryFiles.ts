import { groupBy } from 'es-toolkit'
import { DEFINITIONS_FILE, getIndexLetter, getIndexStem } from '@/dictionary/offline/OfflineDictionaryEngine'
import type { ShortRecord } from '@/dictionary/offline/LearnersEntry'
import { type IndexEntry, PLAIN_FAMILY, STEM_FAMILY } from '@/dictionary/offline/wordIndex'

const encoder = new TextEncoder()

/**
 * Returns the index terms of a word. "don’t" is also found as "dont", because `splitSelection` removes the apostrophe.
 */
export const toIndexTerms = (word: string): string[] => [
  ...new Set([word, word.replace(/['’]/g, '')].map((term) => term.toUpperCase())),
]

/** Sorts by term. Entries with the same term are in reverse order, because the dictionary reads the last one first. */
const compareEntries = ([termA, startA]: IndexEntry, [termB, startB]: IndexEntry): number =>
  termA < termB ? -1 : termA > termB ? 1 : startB - startA

function toIndexFiles(family: string, entries: { letter: string; entry: IndexEntry }[]): [string, string][] {
  return Object.entries(groupBy(entries, ({ letter }) => letter)).map(([letter, items]) => {
    const uniqueEntries = new Map(items.map(({ entry }) => [entry.join(' '), entry]))
    return [
      `index_${family}_${letter}.json`,
      JSON.stringify([...uniqueEntries.values()].toSorted(compareEntries)),
    ]
  })
}

/**
 * Returns the names and contents of a dictionary's files: one with all records, and indexes with the position of each
 * term.
 */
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
      .flatMap(toIndexTerms)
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
