import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { InTextLocator } from '@/reader/text/LocatorModel'

/** The paragraph of a position; fails when the page does not hold it. */
export function getParagraphAt(locator: InTextLocator, root: ParentNode): Element {
  const paragraph = ContentDomUtils.getParagraphById(locator.paragraphId, root)
  if (!paragraph) throw new Error(`No paragraph in the page for ${locator}`)
  return paragraph
}
