import { collectWordsStableOffsets, type OffsetPair } from '@/reader/text/stableOffsets'
import { assembleText, type AssembledText } from './assembleText'
import { createBlockIds } from './createBlockIds'
import { createBlockMarkup } from './createBlockMarkup'
import { toPlainText } from './markedText'
import type { Work } from './Work'

export interface PublicationText extends AssembledText {
  /** The stable offsets of the words, for each paragraph. */
  offsets: OffsetPair[][]
}

export function buildText(
  { blocks, images }: Pick<Work, 'blocks' | 'images'>,
  ids = createBlockIds(blocks),
): PublicationText {
  const offsets = blocks.map(({ kind, text }) =>
    kind === 'image' ? [] : collectWordsStableOffsets(toPlainText(text)),
  )
  const paragraphs = blocks.map((block, position) => {
    const blockId = ids[position] ?? ''
    const words = offsets[position]?.length ?? 0
    const ends = { isFirst: position === 0, isLast: position === blocks.length - 1 }
    return {
      blockId,
      words,
      heading: block.kind === 'chapter' || block.kind === 'section' ? toPlainText(block.text) : undefined,
      toMarkup: (context: { number: number; wordsBefore: number }) =>
        createBlockMarkup(block, { ...context, ...ends, blockId, words }, images),
    }
  })
  return { ...assembleText(paragraphs), offsets }
}
