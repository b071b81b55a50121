import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

const DROP_CAPITAL = '[dropcap-dummy]'

/** In px from the top of the column: where the marked text of each annotation of a paragraph begins. */
export function measureMarkTops(paragraph: Element, column: Element): Map<string, number> {
  const marker = ContentDomUtils.getAnnotationIdMarker()
  const firstMarks = new Map<string, Element>()
  for (const mark of paragraph.querySelectorAll(`[${marker}]`)) {
    const id = mark.getAttribute(marker) ?? ''
    const first = firstMarks.get(id)
    // The letter that stands in for a drop capital is not where the eye looks for the text.
    if (!first || first.closest(DROP_CAPITAL)) firstMarks.set(id, mark)
  }
  const { top } = column.getBoundingClientRect()
  return new Map(
    [...firstMarks].map(([id, mark]) => [id, Math.round((mark.getClientRects()[0]?.top ?? top) - top)]),
  )
}
