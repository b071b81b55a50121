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

/** The content of a book's "meta.json". `createMeta` converts it for the reader. */
export interface BookMetaFile {
  /** The id of the book. */
  fileName: string
  /** The name of the file from which the book was published. */
  originalFileName?: string
  slug?: string
  name?: string
  author?: string | string[]
  authorList?: AuthorEntry[]
  /** Another name for `authorList`, which some files use. */
  author_list?: AuthorEntry[]
  authors?: unknown
  toc?: TocEntry[]
  wordsCount?: number
  /** In lists, publications with a low weight come first. */
  weight?: number
  totalCharacters?: number
  description?: string
  shortDescription?: string
  genres?: string[]
  /** In ms. */
  readingTime?: number
  /** The id of the collection that contains the book. */
  collection?: string
  religion?: string
  category?: string
  language?: string
  coverFile?: string
  /** The reading level as a text. The library shows `difficulty` instead. */
  level?: string
  /** The version of the text that has been published. */
  publish?: { version?: { value?: string } }
  /** The book's id in the system in which editors mark up its text. */
  yrnId?: string
  /** The names under which the covers are stored, by file name, such as "cover_152x200.webp". */
  cover?: Record<string, string>
  /** The book level, such as 7.5. */
  difficulty?: number
  bookVocabularyLevel?: number | string
  paragraphsNumber?: number
  /** Whether the book is narrated. */
  audio?: boolean
  /** The date of publication. */
  date?: string | number
  /** Size of the audio files in bytes. */
  mediaSize?: number
  /** The version of the book's files. */
  version?: string
  wordsPerMinute?: number
  /** False if the audio files contain the pauses between paragraphs. Otherwise, the player adds them. */
  trimmed_silence?: boolean
  /** True if the data comes from the server's database and not from the publication's files. */
  isServer?: boolean
}
