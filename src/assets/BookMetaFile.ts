export interface AuthorEntry {
  name: string
  slug?: string
}

/** A heading in a publication's table of contents. */
export interface TocEntry {
  id: string
  text: string
  /** Level of the heading, from 1. */
  indentation?: number
  itemNumber?: string
}

/** The content of a book's "meta.json". */
export interface BookMetaFile {
  fileName: string
  originalFileName?: string
  slug?: string
  name?: string
  author?: string | string[]
  authorList?: AuthorEntry[]
  author_list?: AuthorEntry[]
  authors?: unknown
  toc?: TocEntry[]
  wordsCount?: number
  weight?: number
  totalCharacters?: number
  description?: string
  shortDescription?: string
  genres?: string[]
  /** In ms. */
  readingTime?: number
  collection?: string
  religion?: string
  category?: string
  language?: string
  coverFile?: string
  level?: string
  publish?: { version?: { value?: string } }
  yrnId?: string
  cover?: Record<string, string>
  difficulty?: number
  bookVocabularyLevel?: number | string
  paragraphsNumber?: number
  audio?: boolean
  date?: string | number
  mediaSize?: number
  version?: string
  wordsPerMinute?: number
  trimmed_silence?: boolean
  /** True if the data comes from the server's database and not from the publication's files. */
  isServer?: boolean
}
