import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'
import { type ContentRequest, ContentRequestFactory } from '@/reader/publication/ContentRequest'
import type { ScrollParams } from '@/reader/view/scroll/ScrollParams'

/** Missing text is requested when it is no more than this many paragraphs away from the rendered ones. */
const LOAD_AHEAD_COUNT = 40

const isMissing = ({ paragraph }: ParagraphItem): boolean => paragraph === undefined

/**
 * Returns a request for the next `count` paragraphs in the scroll direction. Returns undefined if the text that will be
 * rendered soon is already loaded.
 */
export function createMissingTextRequest(
  items: readonly ParagraphItem[],
  { startIndex, renderDirection, itemSlotPositions }: ScrollParams,
  publicationId: string,
  count: number,
): ContentRequest | undefined {
  if (renderDirection === 'D') {
    const end = itemSlotPositions.bottomItemSlotIndex + LOAD_AHEAD_COUNT + 1
    const missing = items.slice(startIndex, end).find(isMissing)
    return missing && ContentRequestFactory.bottomContentRequest(publicationId, missing.id, count, true)
  }
  if (renderDirection === 'U') {
    const start = Math.max(itemSlotPositions.topItemSlotIndex - LOAD_AHEAD_COUNT, 0)
    const missing = items.slice(start, startIndex + 1).findLast(isMissing)
    // The request is for the paragraphs before this one.
    const next = missing && items[missing.index + 1]
    return next && ContentRequestFactory.topContentRequest(publicationId, next.id, count, true)
  }
  return undefined
}
