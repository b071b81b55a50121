import type { PublicationParaInfo } from '@/library/records/createPublicationParaInfo'
import type { CompilationSelection } from '@/reader/publication/CompilationSelection'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** An excerpt as it was read from its document: `content` is clean, and nothing in it changes. */
export interface ExcerptItem extends Omit<CompilationSelection, 'locator' | 'publication'> {
  _id: string
  /** Missing where the document names no place in a book. */
  locator?: InTextRangeLocator
  publication: Partial<PublicationParaInfo>
}

/** A heading that groups the excerpts behind it. */
export interface SectionItem {
  _id: string
  type: 'Section'
  title: string
  compilationId: string
  createdAt?: number
  /** Of a section that is not stored yet. */
  clientSortId?: string
  /** Its title was changed and is not stored yet. */
  edited?: boolean
}

export type CompilationEntry = ExcerptItem | SectionItem

export const isExcerpt = (item: CompilationEntry | undefined): item is ExcerptItem =>
  item?.type === 'Selection'

export const isSection = (item: CompilationEntry | undefined): item is SectionItem => item?.type === 'Section'

/** What the editor gives for a new section; its id is made when it is taken in. */
export type NewSection = Omit<SectionItem, '_id' | 'edited'>
