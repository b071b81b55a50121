import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { findFirstLineTop } from '@/reader/text/findFirstLineTop'
import { readerViewport } from '@/reader/text/readerViewport'
import type { ScrollTarget } from '@/reader/view/scroll/ScrollTarget'

const { TOOLBAR_HEIGHT } = ReaderLayoutConstants

interface OpeningText {
  container: HTMLElement
  /** The opened paragraph. */
  item?: HTMLElement
  scrollTop: number
}

/** Moves a scroll position so far that the required place, `required` px below the page's top, is in view. */
export function adjustScrollTop(
  top: number,
  required: number,
  viewHeight: number,
  toolbarHeight: number = TOOLBAR_HEIGHT,
): number {
  if (top - required > toolbarHeight) return required - toolbarHeight
  return required - top > viewHeight ? required - viewHeight : top
}

/** The scroll position, counted from the list's own top, at which the opened text is read. */
export function getTargetScrollTop(opening: ScrollTarget, text: OpeningText): number {
  const { container, item, scrollTop } = text
  const { startIndex, scrollParaId, requiredLocator, openOffset, skipsHeader } = opening
  let top = 0
  if (item && (startIndex > 0 || skipsHeader)) {
    const line = startIndex > 0 ? findFirstLineTop(scrollParaId, container) : undefined
    top = (line ?? item.getBoundingClientRect().top) - container.getBoundingClientRect().top
  }
  top += openOffset
  const required = findFirstLineTop(requiredLocator, container)
  if (required === undefined) return top
  const toolbarHeight = readerViewport.getTop()
  const viewHeight = readerViewport.getBottom() - toolbarHeight
  return adjustScrollTop(top, required + scrollTop, viewHeight, toolbarHeight)
}
