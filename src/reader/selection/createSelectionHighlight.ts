import { ContentDecorator } from '@/reader/text/ContentDecorator'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { ContentTextUtils } from '@/reader/text/ContentTextUtils'
import { InTextLocator, InTextRangeLocator, ParagraphLocator } from '@/reader/text/LocatorModel'
import type { OffsetPair } from '@/reader/text/stableOffsets'

const WHOLE = Infinity

/** The drawn paragraphs of a range, each with its part of it. */
function findParts({ startLocator, endLocator }: InTextRangeLocator, container: Element) {
  const parts = new Map<Element, OffsetPair>()
  for (const paragraph of ContentDomUtils.getParagraphElements(container)) {
    const place = new ParagraphLocator(paragraph.id)
    const [afterStart, afterEnd] = [place.compareBasisTo(startLocator), place.compareBasisTo(endLocator)]
    if (afterStart < 0) continue
    if (afterEnd > 0) break
    const start = afterStart === 0 ? startLocator.logicalCharOffset : 0
    const end = afterEnd === 0 ? endLocator.logicalCharOffset : WHOLE
    if (start < end) parts.set(paragraph, [start, end])
  }
  return parts
}

function toRange(paragraph: Element, [start, end]: OffsetPair): InTextRangeLocator {
  const last = end === WHOLE ? ContentTextUtils.calculateContentStableLength(paragraph) : end
  return new InTextRangeLocator(new InTextLocator(paragraph.id, start), new InTextLocator(paragraph.id, last))
}

/**
 * Paints a range and touches only the words that joined or left it. Text that was drawn anew is another element: it
 * gets its paint when the range is shown again.
 */
export function createSelectionHighlight(className: string) {
  let painted = new Map<Element, OffsetPair>()

  return {
    /** False when nothing of the range is drawn. */
    show(range: InTextRangeLocator, container: Element): boolean {
      const parts = findParts(range, container)
      for (const paragraph of painted.keys()) {
        if (!parts.has(paragraph)) ContentDecorator.undecorateByClass(className, paragraph)
      }
      for (const [paragraph, part] of parts) {
        const before = painted.get(paragraph)
        if (before?.[0] === part[0] && before[1] === part[1]) continue
        const previous = before ? toRange(paragraph, before) : null
        ContentDecorator.updateDecoration(previous, toRange(paragraph, part), container, className)
      }
      painted = parts
      return parts.size > 0
    },
    clear(container: Element | null): void {
      painted = new Map()
      if (container) ContentDecorator.undecorateByClass(className, container)
    },
  }
}
