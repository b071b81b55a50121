import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'

/** A paragraph with the fields that the progress toolbar shows. */
export type ParagraphProgressFields = ParagraphItem & {
  chapterName: string
  /** Whether a chapter starts with this paragraph. */
  isChapter: boolean
  /** Percentage of the book's words that come before this paragraph, with two decimals; 100 at the end of the book. */
  position: number
}

/** All paragraphs of a book by id, in the order of the text. */
export type ExtraContentFields = Readonly<Record<string, ParagraphProgressFields>>
