import { deserialize, InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

/** Cuts word locators out of a paragraph's; their offsets then count from the first one's start. */
export function sliceAndRecalculateLocators(words: string[], from: number, to: number): string[] {
  const ranges = words
    .slice(from, to)
    .map(deserialize)
    .filter((locator) => locator instanceof InTextRangeLocator)
  const shift = ranges[0]?.startLocator.logicalCharOffset ?? 0
  const move = ({ paragraphId, logicalCharOffset }: InTextLocator) =>
    new InTextLocator(paragraphId, logicalCharOffset - shift)
  return ranges.map(({ startLocator, endLocator }) =>
    new InTextRangeLocator(move(startLocator), move(endLocator)).serialize(),
  )
}
