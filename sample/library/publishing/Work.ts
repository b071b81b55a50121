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
  /** "Default" for what every device gets by itself. */
  accessStatus?: 'Default'
  /** Only works whose text uses the classes of the book markup have one. */
  yrnId?: string
}

export type BlockKind = 'chapter' | 'section' | 'paragraph' | 'verse' | 'picture'

export interface Block {
  kind: BlockKind
  /** Marked text as in the source; of a picture what it shows. */
  text: string
  notes: { label: string; text: string }[]
  /** The name of the picture that the block shows. */
  picture?: string
}

export interface Picture {
  png: Buffer
  width: number
  height: number
}

export interface Narration {
  /** Start and end of each word in ms. */
  words: [number, number][]
  /** Seconds of silence after the block. */
  pause: number
  sound: FileBytes
}

export interface Work {
  info: WorkInfo
  /** Block n of the source stands at n - 1. */
  blocks: Block[]
  cover: Buffer
  pictures: Map<string, Picture>
  /** By block number; empty when nobody reads the work aloud. */
  narration: Map<number, Narration>
}
