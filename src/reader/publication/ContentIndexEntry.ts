import type { ContentIndexFileEntry } from '@/assets/PublicationFiles'

/** A paragraph of the open publication, as the reader's list takes it. */
export interface ParagraphItem {
  id: string
  /** Position in the publication, from 0. */
  index: number
  paraNum: string | number
  words: number
  /** The paragraph's safe markup; absent until it is loaded. */
  paragraph?: string
  hasContent?: boolean
  direction?: 'ltr' | 'rtl'
  isFirst?: boolean
  isLast?: boolean
  /** Of compilations only. */
  isSection?: boolean
  clientSortId?: string
}

/** A paragraph of the open book. */
export type ContentIndexEntry = ContentIndexFileEntry & ParagraphItem
