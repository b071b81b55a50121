import { isEqual } from 'es-toolkit'
import type { PublicationsData, RawPublication } from '@/library/records/PublicationFields'

/** Comparing more than this costs more than building the records anew. */
const COMPARED_ENTRIES = 200

function isSameList(first: readonly RawPublication[], second: readonly RawPublication[] = []): boolean {
  if (first.length !== second.length) return false
  const renewed = first.flatMap((entry, place) => (entry === second[place] ? [] : place))
  return renewed.length <= COMPARED_ENTRIES && renewed.every((place) => isEqual(first[place], second[place]))
}

/** Whether a source has brought nothing new; what it has kept are the same objects. */
export function isSamePublicationsData(first: PublicationsData, second: PublicationsData): boolean {
  const languages = Object.keys(first)
  return (
    languages.length === Object.keys(second).length &&
    languages.every((language) => isSameList(first[language] ?? [], second[language]))
  )
}
