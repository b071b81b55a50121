import { getLogger } from '@/core/logging/Logger'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { convertIntoDomLocatorBlock } from '@/reader/text/textSegments'

const logger = getLogger('VirtualScrollList')

function findRange(locator: string, root: ParentNode): Range | undefined {
  const range = locator.includes('.') ? deserialize(locator) : undefined
  if (!(range instanceof InTextRangeLocator)) return undefined
  const { startLocator, endLocator } = range
  const paragraph = ContentDomUtils.getParagraphById(startLocator.paragraphId, root)
  if (!paragraph) return undefined
  const offsets: [number, number] = [startLocator.logicalCharOffset, endLocator.logicalCharOffset]
  const [segment] = convertIntoDomLocatorBlock(offsets, paragraph)
  if (!segment) return undefined
  const place = document.createRange()
  place.setStart(segment.textNode, segment.start)
  place.setEnd(segment.textNode, segment.end)
  return place
}

/** Screen position of the line at which a range of drawn text begins; nothing for a bare paragraph id. */
export function measureTextPlace(locator: string, root: ParentNode): number | undefined {
  try {
    return findRange(locator, root)?.getClientRects()[0]?.top
  } catch (error) {
    logger.warn(`There is no place ${locator} in the text: ${error}`)
    return undefined
  }
}
