import type { FileBytes } from './Publication'

/** The file `book.json` of a work. */
export interface WorkInfo {
  slug?: string
  title: string
  authors: { name: string; slug?: string }[]
  language: string
  category: string
  genres: string[]
  difficulty: number
  description: string
  shortDescription: string
  year: number
  collection?: string
  audio: boolean
  /** "Default" for a work that every device downloads automatically. */
  accessStatus?: 'Default'
  /** The id of the book in the editors' markup system. Only books from there use its CSS classes. */
  yrnId?: string
}

export type BlockKind = 'chapter' | 'section' | 'paragraph' | 'verse' | 'image'

export interface Block {
  kind: BlockKind
  /** The text as in the source file, with its marks for emphasis and footnotes. For an image, its alternative text. */
  text: string
  notes: { label: string; text: string }[]
  /** The name of the image in an image block. */
  imageName?: string
}

export interface BookImage {
  png: Buffer
  width: number
  height: number
}

export interface Narration {
  /** The start and end of each word, in ms. */
  words: [number, number][]
  /** The silence after the block. */
  pauseSeconds: number
  audio: FileBytes
}

/** The source of a book, as it is read from its folder. `buildPublication` converts it to a publication. */
export interface Work {
  info: WorkInfo
  /** The blocks in order. Their numbers start at 1. */
  blocks: Block[]
  cover: Buffer
  images: Map<string, BookImage>
  /** The narration of each block, by block number. Empty if the work has none. */
  narration: Map<number, Narration>
}
