import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { collectWordsStableOffsets } from '@/reader/text/stableOffsets'
import { createBlockIds, type PublishedTexts } from '../../library/publishing/createBlockIds'
import { toPlainText } from '../../library/publishing/markedText'
import { parseBlocks } from '../../library/publishing/parseBlocks'
import type { WorkInfo } from '../../library/publishing/Work'

export interface SourceParagraph {
  /** The number in the paragraph's id, such as "para_12". */
  number: number
  blockId: string
  text: string
  /** Stable offsets. */
  words: [start: number, end: number][]
}

/**
 * Reads the paragraphs of a sample book from its source text. Images are left out, because they have no words. Without
 * `publishedTexts`, corrected paragraphs have other block ids than in the published book.
 */
export function readSourceParagraphs(bookId: string, publishedTexts?: PublishedTexts): SourceParagraph[] {
  const readSource = (file: string): string =>
    readFileSync(resolve(import.meta.dirname, '../../library', bookId, file), 'utf8')
  const { category } = JSON.parse(readSource('book.json')) as WorkInfo
  const blocks = parseBlocks(readSource('text.md'), category)
  const blockIds = createBlockIds(blocks, publishedTexts)
  return blocks
    .map(({ kind, text }, index) => ({
      number: index + 1,
      blockId: blockIds[index] ?? '',
      text: toPlainText(text),
      words: kind === 'image' ? [] : collectWordsStableOffsets(toPlainText(text)),
    }))
    .filter(({ words }) => words.length > 0)
}
