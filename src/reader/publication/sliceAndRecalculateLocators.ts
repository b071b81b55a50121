import { deserialize, InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

/** Returns the words from index `from` up to `to`, with offsets relative to the start of the first of them. */
export function sliceAndRecalculateLocators(words: string[], from: number, to: number): string[] {
  const ranges = words
    .slice(from, to)
    .map(deserialize)
    .filter((locator) => locator instanceof InTextRangeLocator)
  const firstOffset = ranges[0]?.startLocator.logicalCharOffset ?? 0
  const toRelative = ({ paragraphId, logicalCharOffset }: InTextLocator) =>
    new InTextLocator(paragraphId, logicalCharOffset - firstOffset)
  return ranges.map(({ startLocator, endLocator }) =>
    new InTextRangeLocator(toRelative(startLocator), toRelative(endLocator)).serialize(),
  )
}
