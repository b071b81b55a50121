import type { AssetType } from '@/core/constants/files/AssetTypes'
import type { VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'

/** The contents of a file, or a function that creates them when the file is requested. */
export type FileBytes = Buffer | (() => Buffer)

export interface PublicationFile {
  /** The name under which the application requests the file, such as "content.html". */
  name: string
  asset: AssetType
  /** The name under which the file is stored. */
  hash: string
  bytes: FileBytes
}

export interface TableOfContentsEntry {
  id: string
  text: string
}

interface CatalogueEntry {
  id: string
  slug?: string
  name: string
  author: string
  category: string
  genres: string[]
  difficulty: number
  language: string
  date: string
  shortDescription: string
  audio: boolean
  readingTime: number
  wordsCount: number
  /** Publications with a low weight come first. */
  weight: number
  cover: Record<string, string>
  version: string
  publish: { version: { value: string } }
  accessStatus: VisibilityStatus
}

export interface BookEntry extends CatalogueEntry {
  type: 'Book'
  authorList: { name: string; slug?: string }[]
  toc: TableOfContentsEntry[]
}

export interface CollectionEntry extends CatalogueEntry {
  type: 'Collection'
  items: BookEntry[]
}

export interface Publication<Entry = BookEntry> {
  id: string
  version: string
  files: PublicationFile[]
  entry: Entry
}
