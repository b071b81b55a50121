import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'
import { type ContentRequest, ContentRequestFactory } from '@/reader/publication/ContentRequest'
import type { ScrollParams } from '@/reader/view/scroll/ScrollParams'

/** Text is fetched this many paragraphs before it would be drawn. */
const RESERVE = 40

const isMissing = ({ paragraph }: ParagraphItem): boolean => paragraph === undefined

/** The request for text that the reader comes near to, if some is missing there. */
export function createMissingTextRequest(
  items: readonly ParagraphItem[],
  { startIndex, renderDirection, itemSlotPositions }: ScrollParams,
  publicationId: string,
  count: number,
): ContentRequest | undefined {
  if (renderDirection === 'D') {
    const end = itemSlotPositions.bottomItemSlotIndex + RESERVE + 1
    const missing = items.slice(startIndex, end).find(isMissing)
    return missing && ContentRequestFactory.bottomContentRequest(publicationId, missing.id, count, true)
  }
  if (renderDirection === 'U') {
    const start = Math.max(itemSlotPositions.topItemSlotIndex - RESERVE, 0)
    const missing = items.slice(start, startIndex + 1).findLast(isMissing)
    const above = missing && items[missing.index + 1]
    return above && ContentRequestFactory.topContentRequest(publicationId, above.id, count, true)
  }
  return undefined
}
