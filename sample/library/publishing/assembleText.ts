import type { TableOfContentsEntry } from './Publication'

export interface IndexEntry {
  id: string
  index: number
  /** Bytes in the whole text. */
  start: number
  offset: number
  paraNum: string
  words: number
  blockId: string
  /** Only where it is not that of the book. */
  language?: string
}

export interface Paragraph {
  blockId: string
  words: number
  /** What the table of contents calls it. */
  heading?: string
  language?: string
  toMarkup: (place: { number: number; wordsBefore: number }) => string
}

export interface AssembledText {
  content: Buffer
  index: Record<string, IndexEntry>
  toc: TableOfContentsEntry[]
  wordsCount: number
}

/** The paragraphs as one file, and where each of them lies in it. */
export function assembleText(paragraphs: Paragraph[]): AssembledText {
  const markups: Buffer[] = []
  const index: Record<string, IndexEntry> = {}
  const toc: TableOfContentsEntry[] = []
  let start = 0
  let wordsBefore = 0
  paragraphs.forEach(({ blockId, words, heading, language, toMarkup }, position) => {
    const number = position + 1
    const id = `para_${number}`
    const markup = Buffer.from(toMarkup({ number, wordsBefore }))
    markups.push(markup)
    index[id] = {
      id,
      index: position,
      start,
      offset: markup.length,
      paraNum: String(number),
      words,
      blockId,
      ...(language && { language }),
    }
    if (heading !== undefined) toc.push({ id, text: heading })
    start += markup.length
    wordsBefore += words
  })
  return { content: Buffer.concat(markups), index, toc, wordsCount: wordsBefore }
}
