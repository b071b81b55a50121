import { deserialize, InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'

const parseIfText = (locator: unknown): unknown =>
  typeof locator === 'string' ? deserialize(locator) : locator

/** Accepts a locator or its stored text form. Throws an error if it is not a position in a paragraph. */
export function toInTextLocator(source: InTextLocator | string | undefined): InTextLocator {
  const locator = parseIfText(source)
  if (locator instanceof InTextLocator) return locator
  throw new Error(`Not a position in a paragraph: ${locator}`)
}

/** Accepts a locator or its stored text form. Throws an error if it is not a range of text. */
export function toInTextRangeLocator(source: InTextRangeLocator | string | undefined): InTextRangeLocator {
  const locator = parseIfText(source)
  if (locator instanceof InTextRangeLocator) return locator
  throw new Error(`Not a range of text: ${locator}`)
}
