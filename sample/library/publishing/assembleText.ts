import type { TableOfContentsEntry } from './Publication'

export interface IndexEntry {
  id: string
  index: number
  /** The position of the paragraph's first byte in the text file. */
  start: number
  /** The size of the paragraph in bytes. */
  offset: number
  paraNum: string
  words: number
  blockId: string
  /** Set only if it differs from the language of the book. */
  language?: string
}

export interface Paragraph {
  blockId: string
  words: number
  /** The paragraph's title in the table of contents. */
  heading?: string
  language?: string
  toMarkup: (context: { number: number; wordsBefore: number }) => string
}

export interface AssembledText {
  content: Buffer
  index: Record<string, IndexEntry>
  toc: TableOfContentsEntry[]
  wordsCount: number
}

/** Joins the paragraphs to one text file, and creates the index that contains the position of each paragraph in it. */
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
