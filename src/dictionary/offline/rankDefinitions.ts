import { distance } from 'fastest-levenshtein'
import type { DefinitionsResult, LearnersEntry } from '@/dictionary/offline/LearnersEntry'

/** Entries with a lower `frequencyNumber` are common words, and those with a higher one are rare. */
const COMMON_WORD_LIMIT = 100

/**
 * Returns the entry whose id differs least from the searched text. If several ids differ equally, the first one wins.
 */
export function findMostSimilarEntry<Entry extends { id: string }>(
  searchedText: string,
  entries: readonly Entry[],
): Entry | undefined {
  const distances = entries.map(({ id }) => distance(searchedText, id))
  return entries[distances.indexOf(Math.min(...distances))]
}

/** Sorts the entries by frequency number. If the word itself has no common entry, its rare entries get the number 0. */
function sortEntries(entries: readonly LearnersEntry[], word: string): LearnersEntry[] {
  // A single entry keeps its number, which also tells the popup whether to show the entry's position in the list.
  if (entries.length < 2) return [...entries]
  const getFrequencyNumber = ({ frequencyNumber }: LearnersEntry): number => frequencyNumber ?? 0
  const isEntryOfWord = ({ id }: LearnersEntry): boolean => id === word
  const isCommonEntryOfWord = (entry: LearnersEntry): boolean =>
    isEntryOfWord(entry) && entry.frequencyNumber !== undefined && entry.frequencyNumber < COMMON_WORD_LIMIT
  const hasCommonEntry = entries.some(isCommonEntryOfWord)
  return entries
    .map((entry) =>
      !hasCommonEntry && isEntryOfWord(entry) && getFrequencyNumber(entry) > COMMON_WORD_LIMIT
        ? { ...entry, frequencyNumber: 0 }
        : entry,
    )
    .toSorted((a, b) => getFrequencyNumber(a) - getFrequencyNumber(b))
}

/** Sorts the entries by frequency. If all entries of the word itself are rare, they come first. */
export const sortDefinitions = (
  definitions: DefinitionsResult['definitions'],
  word: string,
): DefinitionsResult['definitions'] =>
  definitions.map((result) => ({ ...result, definition: sortEntries(result.definition, word) }))
