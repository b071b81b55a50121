import { deserialize, InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

const read = (given: unknown): unknown => (typeof given === 'string' ? deserialize(given) : given)

/** Stored records hold the text form, others the locator itself. */
export function toInTextLocator(given: InTextLocator | string | undefined): InTextLocator {
  const locator = read(given)
  if (locator instanceof InTextLocator) return locator
  throw new Error(`No place in a paragraph: ${locator}`)
}

export function toInTextRangeLocator(given: InTextRangeLocator | string | undefined): InTextRangeLocator {
  const locator = read(given)
  if (locator instanceof InTextRangeLocator) return locator
  throw new Error(`No range of text: ${locator}`)
}
