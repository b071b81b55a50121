import { sumBy } from 'es-toolkit'
import type { PublicationRecord } from '@/library/records/PublicationRecord'
import { sumReadingTime } from '@/library/records/sumReadingTime'

export interface LibrarySetEditInfo {
  name: string
  description: string
}

/** A library set while it is composed. */
export interface LibrarySetView extends LibrarySetEditInfo {
  /** Empty as long as no set is open. */
  id: string
  publications: readonly PublicationRecord[]
  /** In ms. */
  readingTime: number
  wordsCount: number
  /** Outside the list when no book is selected. */
  indexSelectedItem: number
}

export const countContents = (publications: readonly PublicationRecord[]) => ({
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
  ...countContents(publications),
  indexSelectedItem: 0,
})
