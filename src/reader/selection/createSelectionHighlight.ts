import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import { InTextLocator, InTextRangeLocator, ParagraphLocator } from '@/reader/text/LocatorModel'
import type { OffsetPair } from '@/reader/text/stableOffsets'

/** The end offset of a part that reaches to the end of its paragraph. */
const PARAGRAPH_END = Infinity

/** Returns the selected offsets of each rendered paragraph in a range. */
function findSelectedParts({ startLocator, endLocator }: InTextRangeLocator, container: Element) {
  const parts = new Map<Element, OffsetPair>()
  for (const paragraph of ContentDomUtils.getParagraphElements(container)) {
    const locator = new ParagraphLocator(paragraph.id)
    // Negative if this paragraph is before the paragraph of the start or end, 0 if it is that paragraph.
    const orderToStart = locator.compareBasisTo(startLocator)
    const orderToEnd = locator.compareBasisTo(endLocator)
    if (orderToStart < 0) continue
    if (orderToEnd > 0) break
    const start = orderToStart === 0 ? startLocator.logicalCharOffset : 0
    const end = orderToEnd === 0 ? endLocator.logicalCharOffset : PARAGRAPH_END
    if (start < end) parts.set(paragraph, [start, end])
  }
  return parts
}

function toRange(paragraph: Element, [start, end]: OffsetPair): InTextRangeLocator {
  const endOffset = end === PARAGRAPH_END ? ContentTextUtils.calculateContentStableLength(paragraph) : end
  return new InTextRangeLocator(
    new InTextLocator(paragraph.id, start),
    new InTextLocator(paragraph.id, endOffset),
  )
}

/**
 * Highlights the selected text with spans of a CSS class. An update changes only the words that were added to the
 * selection or removed from it, and paragraphs that were rendered again, which have new elements.
 */
export function createSelectionHighlight(className: string) {
  let highlightedParts = new Map<Element, OffsetPair>()

  return {
    /** Returns false if no paragraph of the range is rendered. */
    update(range: InTextRangeLocator, container: Element): boolean {
      const parts = findSelectedParts(range, container)
      for (const paragraph of highlightedParts.keys()) {
        if (!parts.has(paragraph)) ContentDecorator.undecorateByClass(className, paragraph)
      }
      for (const [paragraph, part] of parts) {
        const oldPart = highlightedParts.get(paragraph)
        if (oldPart?.[0] === part[0] && oldPart[1] === part[1]) continue
        const oldRange = oldPart ? toRange(paragraph, oldPart) : null
        ContentDecorator.updateDecoration(oldRange, toRange(paragraph, part), container, className)
      }
      highlightedParts = parts
      return parts.size > 0
    },
    clear(container: Element | null): void {
      highlightedParts = new Map()
      if (container) ContentDecorator.undecorateByClass(className, container)
    },
  }
}
