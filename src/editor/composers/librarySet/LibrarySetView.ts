import { sumBy } from 'es-toolkit'
import type { PublicationRecord } from '@/library/records/PublicationRecord'
import { sumReadingTime } from '@/library/records/sumReadingTime'

/** The texts of a library set that an administrator can change. */
export interface LibrarySetEditInfo {
  name: string
  description: string
}

/** The library set that an administrator is composing. */
export interface LibrarySetView extends LibrarySetEditInfo {
  /** Empty if no library set is open. */
  id: string
  publications: readonly PublicationRecord[]
  /** In ms. */
  readingTime: number
  wordsCount: number
  /** There may be no publication with this index, for example -1. Then none is selected. */
  indexSelectedItem: number
}

export const summarizePublications = (publications: readonly PublicationRecord[]) => ({
  readingTime: sumReadingTime(publications),
  wordsCount: sumBy([...publications], ({ wordsCount }) => wordsCount || 0),
})

export const createLibrarySetView = (
  { id = '', name = '', description = '' }: { id?: string; name?: string; description?: string } = {},
  publications: readonly PublicationRecord[] = [],
): LibrarySetView => ({
  id,
  name,
  description,
  publications,
  ...summarizePublications(publications),
  indexSelectedItem: 0,
})
