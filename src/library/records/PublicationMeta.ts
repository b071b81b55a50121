import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { PublicationTypes } from '@/core/constants/publications/PublicationTypes'

export interface AuthorEntry {
  name: string
  slug?: string
}

/** A heading in a publication's table of contents. */
export interface TocEntry {
  id: string
  text: string
  /** From 1 on. */
  indentation?: number
  itemNumber?: string
}

/** What a book's "meta.json" holds. */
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
  /** Set on a meta that was made from the server's database and not from the publication's files. */
  isServer?: boolean
}

export interface BookMeta extends Omit<BookMetaFile, 'author_list' | 'trimmed_silence'> {
  id: string
  type: typeof PublicationTypes.BOOK
  slug: string
  author: string
  assetsSource: AssetSource | ''
  bookHasTrimmedSilence: boolean
  isServer: boolean
}

export interface CompilationMeta {
  id: string
  type: typeof PublicationTypes.COMPILATION
  name: string
  default: boolean
  author: string
  category: string
  level: string
  description: string
  audio: boolean
  modifiedAt?: number
  language: string
  toc: TocEntry[]
  wordsCount: number
  /** In ms. */
  readingTime: number
  paragraphsNumber: number
  coverFileName?: string
}

export type PublicationMeta = BookMeta | CompilationMeta
