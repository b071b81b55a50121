import { isEqual } from 'es-toolkit'
import type { PublicationsData, RawPublication } from '@/library/records/PublicationFields'

/** If more entries are new objects, it is cheaper to create all records again than to compare the entries. */
const MAX_COMPARED_ENTRIES = 200

function isSameList(first: readonly RawPublication[], second: readonly RawPublication[] = []): boolean {
  if (first.length !== second.length) return false
  const newIndexes = first.flatMap((entry, index) => (entry === second[index] ? [] : index))
  return (
    newIndexes.length <= MAX_COMPARED_ENTRIES &&
    newIndexes.every((index) => isEqual(first[index], second[index]))
  )
}

/**
 * Returns whether a source has loaded the same entries as before. Sources reuse the objects of unchanged entries, so only
 * the other entries are compared in depth.
 */
export function isSamePublicationsData(first: PublicationsData, second: PublicationsData): boolean {
  const languages = Object.keys(first)
  return (
    languages.length === Object.keys(second).length &&
    languages.every((language) => isSameList(first[language] ?? [], second[language]))
  )
}
