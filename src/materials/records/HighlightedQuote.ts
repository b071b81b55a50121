import type { InTextLocator, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { sliceByStableOffsets } from '@/reader/text/stableOffsets'

/** The text that a material marks, with its class, colour and direction. */
export interface HighlightedQuote {
  text: string
  annClass?: string
  annColor?: string
  dir: 'ltr' | 'rtl'
}

/** An annotation or a bookmark. */
export interface QuotedMaterial {
  start?: InTextLocator
  end?: InTextLocator
  locator?: InTextRangeLocator
  annClass?: string
  categoryColor?: string
  paragraphId?: string
  blockId?: string
}

/** Cuts the marked text of a material out of the text of its paragraph. */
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
