import { deserialize, RangeLocator } from '@/reader/text/LocatorModel'

/** Returns the start locator of a reading area as text, or '' without a reading area. */
export function getAreaStart(readingArea?: string): string {
  const locator = readingArea ? deserialize(readingArea) : undefined
  return locator instanceof RangeLocator ? locator.startLocator.serialize() : ''
}
