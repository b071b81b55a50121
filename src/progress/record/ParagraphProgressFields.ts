import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'

/** A paragraph as the progress toolbar shows it. */
export type ParagraphProgressFields = ParagraphItem & {
  chapterName: string
  isChapter: boolean
  /** How many per cent of the book's words come before it, with two decimals. */
  position: number
}

/** By paragraph id, in the order of the book. */
export type ExtraContentFields = Readonly<Record<string, ParagraphProgressFields>>
