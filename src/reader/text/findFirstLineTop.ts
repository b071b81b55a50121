import { getLogger } from '@/core/logging/Logger'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { findFirstLineRect } from '@/reader/text/findFirstLineRect'

const logger = getLogger('VirtualScrollList')

/** Screen position of the line at which a range of drawn text begins; nothing for a bare paragraph id. */
export function findFirstLineTop(locator: string, root: ParentNode): number | undefined {
  try {
    const range = locator.includes('.') ? deserialize(locator) : undefined
    return range instanceof InTextRangeLocator ? findFirstLineRect(range, root)?.top : undefined
  } catch (error) {
    logger.warn(`There is no place ${locator} in the text: ${error}`)
    return undefined
  }
}
