import { blockIds } from './blockIds'
import { blockMarkup } from './blockMarkup'
import { plainText } from './markedText'
import type { TableOfContentsEntry } from './Publication'
import type { Work } from './Work'
import { collectWordsStableOffsets, type OffsetPair } from '@/reader/text/stableOffsets'

export interface IndexEntry {
  id: string
  index: number
  /** Bytes in the whole text. */
  start: number
  offset: number
  paraNum: string
  words: number
  blockId: string
}

export interface PublicationText {
  content: Buffer
  index: Record<string, IndexEntry>
  toc: TableOfContentsEntry[]
  /** Of each block, in order. */
  offsets: OffsetPair[][]
  wordsCount: number
}

/** The text of a work as one file, and where each paragraph lies in it. */
export function buildText({ blocks, pictures }: Pick<Work, 'blocks' | 'pictures'>): PublicationText {
  const ids = blockIds(blocks)
  const offsets = blocks.map(({ kind, text }) =>
    kind === 'picture' ? [] : collectWordsStableOffsets(plainText(text)),
  )
  const paragraphs: Buffer[] = []
  const index: Record<string, IndexEntry> = {}
  const toc: TableOfContentsEntry[] = []
  let start = 0
  let wordsBefore = 0
  blocks.forEach((block, position) => {
    const number = position + 1
    const id = `para_${number}`
    const blockId = ids[position] ?? ''
    const words = offsets[position]?.length ?? 0
    const isLast = number === blocks.length
    const place = { number, blockId, words, wordsBefore, isFirst: position === 0, isLast }
    const markup = Buffer.from(blockMarkup(block, place, pictures))
    paragraphs.push(markup)
    index[id] = { id, index: position, start, offset: markup.length, paraNum: String(number), words, blockId }
    if (block.kind === 'chapter' || block.kind === 'section') toc.push({ id, text: plainText(block.text) })
    start += markup.length
    wordsBefore += words
  })
  return { content: Buffer.concat(paragraphs), index, toc, offsets, wordsCount: wordsBefore }
}
