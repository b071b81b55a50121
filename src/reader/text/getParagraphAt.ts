import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { InTextLocator } from '@/reader/text/LocatorModel'

/** Returns the paragraph of a position. Throws an error if it is not in the page. */
export function getParagraphAt(locator: InTextLocator, root: ParentNode): Element {
  const paragraph = ContentDomUtils.getParagraphById(locator.paragraphId, root)
  if (!paragraph) throw new Error(`The paragraph of ${locator} is not in the page`)
  return paragraph
}
