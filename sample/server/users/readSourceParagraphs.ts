import { readFileSync } from 'node:fs'
import { resolve } from 'node:path'
import { collectWordsStableOffsets } from '@/reader/text/stableOffsets'
import { createBlockIds } from '../../library/publishing/createBlockIds'
import { toPlainText } from '../../library/publishing/markedText'
import { parseBlocks } from '../../library/publishing/parseBlocks'
import type { WorkInfo } from '../../library/publishing/Work'

export interface SourceParagraph {
  number: number
  blockId: string
  text: string
  words: [start: number, end: number][]
}

export function readSourceParagraphs(book: string): SourceParagraph[] {
  const read = (file: string): string =>
    readFileSync(resolve(import.meta.dirname, '../../library', book, file), 'utf8')
  const { category } = JSON.parse(read('book.json')) as WorkInfo
  const blocks = parseBlocks(read('text.md'), category)
  const ids = createBlockIds(blocks)
  return blocks
    .map(({ kind, text }, index) => ({
      number: index + 1,
      blockId: ids[index] ?? '',
      text: toPlainText(text),
      words: kind === 'image' ? [] : collectWordsStableOffsets(toPlainText(text)),
    }))
    .filter(({ words }) => words.length > 0)
}
