import { InTextLocator, InTextRangeLocator, type RangeLocator } from '@/reader/text/LocatorModel'

/** Returns the first character of a range as a range, or undefined if the range begins at an image. */
export function findFirstCharacterRange({ startLocator }: RangeLocator): InTextRangeLocator | undefined {
  if (!(startLocator instanceof InTextLocator)) return undefined
  const { paragraphId, logicalCharOffset } = startLocator
  return new InTextRangeLocator(startLocator, new InTextLocator(paragraphId, logicalCharOffset + 1))
}
