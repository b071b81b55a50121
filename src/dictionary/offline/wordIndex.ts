import { binaryFindIndex } from '@/core/utilities/binaryFindIndex'

/** A term in capitals, and the bytes that its record fills in the file of definitions, the end excluded. */
export type IndexEntry = [term: string, start: number, end: number]

/** The terms of one first letter, in the order of their code units. */
export type LetterIndex = readonly IndexEntry[]

export const PLAIN_FAMILY = ''
export const STEM_FAMILY = 'stem'

/** Plain words, and their stems for what is no headword itself; each by first letters. */
export type IndexFamilies = Record<string, Record<string, LetterIndex> | undefined>

export const getTermFromWordIndex = ([term]: IndexEntry): string => term

export const getOffsetFromWordIndex = ([, start, end]: IndexEntry): [start: number, end: number] => [
  start,
  end,
]

/** Halves the index down to the first match, so that a search costs hardly more in a large one. */
function takeFrom(first: string, index: LetterIndex, matches: (term: string) => boolean): IndexEntry[] {
  const start = binaryFindIndex(index, ([term]) => term >= first)
  let end = start
  for (let entry = index[end]; entry && matches(entry[0]); entry = index[end]) end += 1
  return index.slice(start, end)
}

export const findWordsIndexExactMatch = (searched: string, index: LetterIndex): IndexEntry[] =>
  takeFrom(searched, index, (term) => term === searched)

export const findWordsIndexByPrefix = (prefix: string, index: LetterIndex = []): IndexEntry[] =>
  takeFrom(prefix, index, (term) => term.startsWith(prefix))
