/** Bytes of a file, the end not included. */
export interface ByteRange {
  start: number
  end: number
}

/** A paragraph in "index.json". */
export interface ContentIndexFileEntry {
  id: string
  /** Position in book order, from 0. */
  index: number
  /** First byte and number of bytes of the paragraph's markup in "content.html". */
  start: number
  offset: number
  /** The number that readers see. */
  paraNum: string | number
  words: number
  /** Where it differs from the book's. */
  language?: string
  blockId?: string
}

/** The paragraphs of "index.json" by id, in book order. */
export type ContentIndexFile = Record<string, ContentIndexFileEntry>

/** "offsetMap.json": where the word times of each narrated paragraph lie in "alignment.dat". */
export type AlignmentIndexFile = { id: string; offset: [start: number, length: number] }[]

/** "pauseAfter.json": the narrator's pauses in seconds. */
export type PauseMap = Record<string, { pause: number }>
