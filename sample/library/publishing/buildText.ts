import { collectWordsStableOffsets, type OffsetPair } from '@/reader/text/stableOffsets'
import { assembleText, type AssembledText } from './assembleText'
import { blockIds } from './blockIds'
import { blockMarkup } from './blockMarkup'
import { plainText } from './markedText'
import type { Work } from './Work'

export interface PublicationText extends AssembledText {
  /** Of the words of each paragraph, in order. */
  offsets: OffsetPair[][]
}

export function buildText({ blocks, pictures }: Pick<Work, 'blocks' | 'pictures'>): PublicationText {
  const ids = blockIds(blocks)
  const offsets = blocks.map(({ kind, text }) =>
    kind === 'picture' ? [] : collectWordsStableOffsets(plainText(text)),
  )
  const paragraphs = blocks.map((block, position) => {
    const blockId = ids[position] ?? ''
    const words = offsets[position]?.length ?? 0
    const ends = { isFirst: position === 0, isLast: position === blocks.length - 1 }
    return {
      blockId,
      words,
      heading: block.kind === 'chapter' || block.kind === 'section' ? plainText(block.text) : undefined,
      toMarkup: (place: { number: number; wordsBefore: number }) =>
        blockMarkup(block, { ...place, ...ends, blockId, words }, pictures),
    }
  })
  return { ...assembleText(paragraphs), offsets }
}
