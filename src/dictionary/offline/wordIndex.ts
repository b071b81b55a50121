import { firstMatchingIndex } from '@/core/utilities/firstMatchingIndex'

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

/** Sorted as it is, the index is halved at both ends: a search costs the same in a large one. */
const takeBetween = (
  index: LetterIndex,
  isReached: (term: string) => boolean,
  isPast: (term: string) => boolean,
): IndexEntry[] =>
  index.slice(
    firstMatchingIndex(index, ([term]) => isReached(term)),
    firstMatchingIndex(index, ([term]) => isPast(term)),
  )

export const findWordsIndexExactMatch = (searched: string, index: LetterIndex): IndexEntry[] =>
  takeBetween(
    index,
    (term) => term >= searched,
    (term) => term > searched,
  )

export const findWordsIndexByPrefix = (prefix: string, index: LetterIndex = []): IndexEntry[] =>
  takeBetween(
    index,
    (term) => term >= prefix,
    (term) => term > prefix && !term.startsWith(prefix),
  )
