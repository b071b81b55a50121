import { InTextLocator, InTextRangeLocator, type RangeLocator } from '@/reader/text/LocatorModel'

/** Nothing where no text begins, as at a picture. */
export function findFirstCharacterRange({ startLocator }: RangeLocator): InTextRangeLocator | undefined {
  if (!(startLocator instanceof InTextLocator)) return undefined
  const { paragraphId, logicalCharOffset } = startLocator
  return new InTextRangeLocator(startLocator, new InTextLocator(paragraphId, logicalCharOffset + 1))
}
