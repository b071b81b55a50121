import { getLogger } from '@/core/logging/Logger'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { findFirstLineRect } from '@/reader/text/findFirstLineRect'

const logger = getLogger('VirtualScrollList')

/** Returns the top of a range's first line in the window, or undefined if `locator` is only the id of a paragraph. */
export function findFirstLineTop(locator: string, root: ParentNode): number | undefined {
  try {
    const range = locator.includes('.') ? deserialize(locator) : undefined
    return range instanceof InTextRangeLocator ? findFirstLineRect(range, root)?.top : undefined
  } catch (error) {
    logger.warn(`The position of ${locator} cannot be measured: ${error}`)
    return undefined
  }
}
