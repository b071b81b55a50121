import { getLogger } from '@/core/logging/Logger'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { findFirstLineRect } from '@/reader/text/findFirstLineRect'

// Named after the component that scrolls to this line.
const logger = getLogger('VirtualScrollList')

/**
 * Returns how far the first line of a range is below the top of the window, in px. Returns undefined if `locator` is
 * not a range, or if its text is not in the page.
 */
export function findFirstLineTop(locator: string, root: ParentNode): number | undefined {
  try {
    const range = locator.includes('.') ? deserialize(locator) : undefined
    return range instanceof InTextRangeLocator ? findFirstLineRect(range, root)?.top : undefined
  } catch (error) {
    logger.warn(`The position of ${locator} cannot be measured: ${error}`)
    return undefined
  }
}
