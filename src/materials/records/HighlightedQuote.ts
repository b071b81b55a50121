import type { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { sliceByStableOffsets } from '@/reader/text/stableOffsets'

/** The text that a material marks, with its class, colour and direction. */
export interface HighlightedQuote {
  text: string
  annClass?: string
  annColor?: string
  dir: 'ltr' | 'rtl'
}

/** An annotation, with `start` and `end`, or a bookmark, with `locator`. */
export interface QuotedMaterial {
  start?: InTextLocator
  end?: InTextLocator
  locator?: InTextRangeLocator
  annClass?: string
  categoryColor?: string
  paragraphId?: string
  blockId?: string
}

/** Returns the marked part of the paragraph's text, with the material's class and colour. */
export function createHighlightedQuote(
  material: QuotedMaterial,
  paragraphText: string,
  dir: 'ltr' | 'rtl',
): HighlightedQuote {
  const start = material.start ?? material.locator?.startLocator
  const end = material.end ?? material.locator?.endLocator
  const text = sliceByStableOffsets(
    paragraphText,
    start?.logicalCharOffset ?? 0,
    end?.logicalCharOffset ?? Infinity,
  )
  return { text, annClass: material.annClass, annColor: material.categoryColor, dir }
}
