import { isEqual } from 'es-toolkit'
import type { PublicationsData, RawPublication } from '@/library/records/PublicationFields'

/** The most entries to compare in depth. For more, it is quicker to create all records again. */
const MAX_COMPARED_ENTRIES = 200

function isSameList(first: readonly RawPublication[], second: readonly RawPublication[] = []): boolean {
  if (first.length !== second.length) return false
  const changedIndexes = first.flatMap((entry, index) => (entry === second[index] ? [] : index))
  return (
    changedIndexes.length <= MAX_COMPARED_ENTRIES &&
    changedIndexes.every((index) => isEqual(first[index], second[index]))
  )
}

/**
 * Returns whether a source has loaded the same entries as before. Sources reuse the objects of unchanged entries, so
 * only the other entries are compared in depth.
 */
export function isSamePublicationsData(first: PublicationsData, second: PublicationsData): boolean {
  const languages = Object.keys(first)
  return (
    languages.length === Object.keys(second).length &&
    languages.every((language) => isSameList(first[language] ?? [], second[language]))
  )
}
