import type { BookMetaFile, TocEntry } from '@/assets/BookMetaFile'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { PublicationTypes } from '@/core/constants/publications/PublicationTypes'

/** The meta data of a book, from its file "meta.json". */
export interface BookMeta extends Omit<BookMetaFile, 'author_list' | 'trimmed_silence'> {
  /** The same as `fileName`. */
  id: string
  type: typeof PublicationTypes.BOOK
  slug: string
  author: string
  /** Always empty. The record in the catalogue contains the source. */
  assetsSource: AssetSource | ''
  bookHasTrimmedSilence: boolean
  isServer: boolean
}

/** The meta data of a compilation, which has no file "meta.json". */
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
