import { getLogger } from '@/core/logging/Logger'
import { deserialize, InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { findFirstLineRect } from '@/reader/text/findFirstLineRect'

// Named after the component that scrolls to this line.
const logger = getLogger('VirtualScrollList')

function includePreviousCharacter({ startLocator, endLocator }: InTextRangeLocator): InTextRangeLocator {
  const start = new InTextLocator(startLocator.paragraphId, Math.max(startLocator.logicalCharOffset - 1, 0))
  return new InTextRangeLocator(start, endLocator)
}

/**
 * Returns how far the first line of a range is below the top of the window, in px. Returns undefined if `locator` is
 * not a range, or if its text is not in the page. A range at the end of a paragraph, such as the position after its last
 * spoken word, contains no text. Its line is that of the character before it.
 */
export function findFirstLineTop(locator: string, root: ParentNode): number | undefined {
  try {
    const range = locator.includes('.') ? deserialize(locator) : undefined
    if (!(range instanceof InTextRangeLocator)) return undefined
    return (findFirstLineRect(range, root) ?? findFirstLineRect(includePreviousCharacter(range), root))?.top
  } catch (error) {
    logger.warn(`The position of ${locator} cannot be measured: ${error}`)
    return undefined
  }
}
