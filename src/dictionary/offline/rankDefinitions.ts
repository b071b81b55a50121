import { distance } from 'fastest-levenshtein'
import type { DefinitionsResult, LearnersEntry } from '@/dictionary/offline/LearnersEntry'

const COMMON_FREQUENCY = 100

/** The id nearest to the text that was looked up; of equals the first. */
export function findMostSimilar<Entry extends { id: string }>(
  searched: string,
  entries: readonly Entry[],
): Entry | undefined {
  const distances = entries.map(({ id }) => distance(searched, id))
  return entries[distances.indexOf(Math.min(...distances))]
}

function orderEntries(entries: readonly LearnersEntry[], word: string): LearnersEntry[] {
  if (entries.length < 2) return [...entries]
  const numberOf = ({ frequencyNumber }: LearnersEntry): number => frequencyNumber ?? 0
  const isSearched = ({ id }: LearnersEntry): boolean => id === word
  const isCommon = (entry: LearnersEntry): boolean =>
    isSearched(entry) && entry.frequencyNumber !== undefined && entry.frequencyNumber < COMMON_FREQUENCY
  const hasCommon = entries.some(isCommon)
  return entries
    .map((entry) =>
      !hasCommon && isSearched(entry) && numberOf(entry) > COMMON_FREQUENCY
        ? { ...entry, frequencyNumber: 0 }
        : entry,
    )
    .toSorted((a, b) => numberOf(a) - numberOf(b))
}

/** The commonest entries come first; the searched word itself before rare ones. */
export const sortDefinitions = (
  definitions: DefinitionsResult['definitions'],
  word: string,
): DefinitionsResult['definitions'] =>
  definitions.map((result) => ({ ...result, definition: orderEntries(result.definition, word) }))
