import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

interface PressedMarks {
  /** The innermost mark is what the eye sees; set when that is a bookmark. */
  bookmarkId?: string
  /** Innermost first. */
  annotationIds: string[]
}

/** The marks around the pressed place. The event has run by then, so that its path is gone. */
export function findClickedMarks(target: EventTarget | null, paragraph: Element): PressedMarks {
  const annotationIds: string[] = []
  let bookmarkId: string | undefined
  let element = target instanceof Element && paragraph.contains(target) ? target : null
  for (; element && element !== paragraph; element = element.parentElement) {
    const annotationId = element.getAttribute(ContentDomUtils.getAnnotationIdMarker())
    if (annotationId !== null) annotationIds.push(annotationId)
    else if (!annotationIds.length) {
      bookmarkId ??= element.getAttribute(ContentDomUtils.getBookmarkIdMarker()) ?? undefined
    }
  }
  return { bookmarkId, annotationIds }
}
