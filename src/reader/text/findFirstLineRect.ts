import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'
import { convertIntoDomLocatorBlock } from '@/reader/text/textSegments'

/** Where the first line of a range of drawn text stands on the screen. */
export function findFirstLineRect(
  { startLocator, endLocator }: InTextRangeLocator,
  root: ParentNode,
): DOMRect | undefined {
  const paragraph = ContentDomUtils.getParagraphById(startLocator.paragraphId, root)
  if (!paragraph) return undefined
  const offsets: [number, number] = [startLocator.logicalCharOffset, endLocator.logicalCharOffset]
  const [segment] = convertIntoDomLocatorBlock(offsets, paragraph)
  if (!segment) return undefined
  const place = document.createRange()
  place.setStart(segment.textNode, segment.start)
  place.setEnd(segment.textNode, segment.end)
  return place.getClientRects()[0]
}
