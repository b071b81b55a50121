import { type InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

/** An annotation, which has a start and an end, or a bookmark, which has a locator. */
export type MaterialPosition = { start: InTextLocator; end: InTextLocator } | { locator: InTextRangeLocator }

/** Returns the text to which an annotation or a bookmark belongs. */
export const getMaterialRange = (material: MaterialPosition): InTextRangeLocator =>
  'locator' in material ? material.locator : new InTextRangeLocator(material.start, material.end)
