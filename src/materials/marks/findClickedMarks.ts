import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

interface ClickedMarks {
  /** Set if the innermost mark is a bookmark. The user sees only this mark, because it covers the others. */
  bookmarkId?: string
  /** The innermost annotation comes first. */
  annotationIds: string[]
}

/**
 * Returns the marks that contain the clicked element. Searches its parents, because the event's `composedPath()` is
 * already empty when the margin column receives the event.
 */
export function findClickedMarks(target: EventTarget | null, paragraph: Element): ClickedMarks {
  const annotationIds: string[] = []
  let bookmarkId: string | undefined
  let element = target instanceof Element && paragraph.contains(target) ? target : null
  while (element && element !== paragraph) {
    const annotationId = element.getAttribute(ContentDomUtils.getAnnotationIdMarker())
    if (annotationId !== null) annotationIds.push(annotationId)
    else if (!annotationIds.length) {
      bookmarkId ??= element.getAttribute(ContentDomUtils.getBookmarkIdMarker()) ?? undefined
    }
    element = element.parentElement
  }
  return { bookmarkId, annotationIds }
}
