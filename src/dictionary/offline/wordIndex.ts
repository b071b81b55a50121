import { binaryFindIndex } from '@/core/utilities/binaryFindIndex'

/**
 * A term in capital letters, and the byte range of its record in the file with the definitions. The byte at `end` is
 * not included.
 */
export type IndexEntry = [term: string, start: number, end: number]

/** The terms that begin with the same letter, sorted by their code units. */
export type LetterIndex = readonly IndexEntry[]

export const PLAIN_FAMILY = ''
export const STEM_FAMILY = 'stem'

/**
 * The indexes of a dictionary by family and first letter. The plain family contains the words themselves. The stem
 * family contains their stems, with which other forms such as "lanterns" are found.
 */
export type IndexFamilies = Record<string, Record<string, LetterIndex> | undefined>

export const getTermFromWordIndex = ([term]: IndexEntry): string => term

export const getOffsetFromWordIndex = ([, start, end]: IndexEntry): [start: number, end: number] => [
  start,
  end,
]

/** Returns the matching entries. They are next to each other in the sorted index, and none is before `firstTerm`. */
function findEntries(
  firstTerm: string,
  index: LetterIndex,
  matches: (term: string) => boolean,
): IndexEntry[] {
  const start = binaryFindIndex(index, ([term]) => term >= firstTerm)
  let end = start
  for (let entry = index[end]; entry && matches(entry[0]); entry = index[end]) end += 1
  return index.slice(start, end)
}

export const findWordsIndexExactMatch = (searched: string, index: LetterIndex = []): IndexEntry[] =>
  findEntries(searched, index, (term) => term === searched)

export const findWordsIndexByPrefix = (prefix: string, index: LetterIndex = []): IndexEntry[] =>
  findEntries(prefix, index, (term) => term.startsWith(prefix))
