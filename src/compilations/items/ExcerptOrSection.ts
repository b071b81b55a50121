import type { SafeMarkup } from '@/core/SafeMarkup'
import type { PublicationParaInfo } from '@/library/records/createPublicationParaInfo'
import type { CompilationSelection } from '@/reader/publication/CompilationSelection'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** An excerpt from a book, parsed from its document. Immutable. */
export interface ExcerptItem extends Omit<CompilationSelection, 'locator' | 'publication' | 'content'> {
  _id: string
  /** The position in the book. Undefined if the document contains no valid one. */
  locator?: InTextRangeLocator
  publication: Partial<PublicationParaInfo>
  content: SafeMarkup
}

/** A heading for the excerpts that follow it, up to the next section. */
export interface SectionItem {
  _id: string
  type: 'Section'
  title: string
  compilationId: string
  createdAt?: number
  /** A temporary id. Only set for a section that has not been saved yet, to mark it. Items are found by `_id`. */
  clientSortId?: string
  /** Whether the title has unsaved changes. */
  edited?: boolean
}

/** An item of a compilation. */
export type ExcerptOrSection = ExcerptItem | SectionItem

export const isExcerpt = (item: ExcerptOrSection | undefined): item is ExcerptItem =>
  item?.type === 'Selection'

export const isSection = (item: ExcerptOrSection | undefined): item is SectionItem => item?.type === 'Section'

/** A section that the user has just created. It gets its id when it is added to the compilation. */
export type NewSection = Omit<SectionItem, '_id' | 'edited'>
