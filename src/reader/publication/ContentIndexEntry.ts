import type { ContentIndexFileEntry } from '@/assets/PublicationFiles'
import type { SafeMarkup } from '@/core/SafeMarkup'

/** A paragraph of the open publication, which can be a book or a compilation. */
export interface ParagraphItem {
  id: string
  /** Position in the publication, from 0. */
  index: number
  /** The paragraph number that the reader shows. */
  paraNum: string | number
  /** The number of words. */
  words: number
  /** Undefined until it is loaded. */
  paragraph?: SafeMarkup
  /** True if the text is loaded and not empty. */
  hasContent?: boolean
  direction?: 'ltr' | 'rtl'
  isFirst?: boolean
  isLast?: boolean
  /** Whether this is the title of a section in a compilation. */
  isSection?: boolean
  /** The temporary id of a section that has not been saved yet. */
  clientSortId?: string
}

/** A paragraph of the open book, with its position in the text file. */
export type ContentIndexEntry = ContentIndexFileEntry & ParagraphItem
