/** A range of bytes in a file, without the byte at `end`. */
export interface ByteRange {
  start: number
  end: number
}

/** A paragraph in "index.json". */
export interface ContentIndexFileEntry {
  id: string
  /** Position in book order, from 0. */
  index: number
  /** Position of the paragraph's first byte in "content.html". */
  start: number
  /** Length of the paragraph in bytes. */
  offset: number
  /** The paragraph number that is shown to users. */
  paraNum: string | number
  /** Number of words. */
  words: number
  /** Only set if it differs from the language of the book. */
  language?: string
  blockId?: string
}

/** The paragraphs of "index.json" by id, in book order. */
export type ContentIndexFile = Record<string, ContentIndexFileEntry>

/** The content of "offsetMap.json": which bytes of "alignment.dat" contain the word times of a narrated paragraph. */
export type AlignmentIndexFile = { id: string; offset: [start: number, length: number] }[]

/** The content of "pauseAfter.json": the narrator's pause after each paragraph, in seconds. */
export type PauseMap = Record<string, { pause: number }>
