import { deserialize, RangeLocator } from '@/reader/text/LocatorModel'

/** Where an area begins, as text; empty without one. */
export function getAreaStart(area?: string): string {
  const locator = area ? deserialize(area) : undefined
  return locator instanceof RangeLocator ? locator.startLocator.serialize() : ''
}
