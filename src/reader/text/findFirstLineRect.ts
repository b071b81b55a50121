import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'
import { findTextSegments } from '@/reader/text/textSegments'

/** Returns the rectangle of a range's first line, or undefined if its text is not in the page. */
export function findFirstLineRect(
  { startLocator, endLocator }: InTextRangeLocator,
  root: ParentNode,
): DOMRect | undefined {
  const paragraph = ContentDomUtils.getParagraphById(startLocator.paragraphId, root)
  if (!paragraph) return undefined
  const offsets: [number, number] = [startLocator.logicalCharOffset, endLocator.logicalCharOffset]
  const [segment] = findTextSegments(paragraph, offsets)
  if (!segment) return undefined
  const domRange = document.createRange()
  domRange.setStart(segment.textNode, segment.start)
  domRange.setEnd(segment.textNode, segment.end)
  return domRange.getClientRects()[0]
}
