import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

/** The invisible first letter of a chapter. The large initial that is visible instead is not a part of the text. */
const HIDDEN_INITIAL = '[dropcap-dummy]'

/** Returns the top of the annotated text for each annotation id, in px from the top of the margin. */
export function measureMarkTops(paragraph: Element, margin: Element): Map<string, number> {
  const idAttribute = ContentDomUtils.getAnnotationIdMarker()
  const firstMarks = new Map<string, Element>()
  for (const mark of paragraph.querySelectorAll(`[${idAttribute}]`)) {
    const id = mark.getAttribute(idAttribute) ?? ''
    const first = firstMarks.get(id)
    // The note must be level with the visible text, so a hidden initial counts only if no other mark follows.
    if (!first || first.closest(HIDDEN_INITIAL)) firstMarks.set(id, mark)
  }
  const { top } = margin.getBoundingClientRect()
  return new Map(
    [...firstMarks].map(([id, mark]) => [id, Math.round((mark.getClientRects()[0]?.top ?? top) - top)]),
  )
}
