import { findFirstLineTop } from '@/reader/text/findFirstLineTop'
import { readerViewport } from '@/reader/text/readerViewport'
import type { ScrollTarget } from '@/reader/view/scroll/ScrollTarget'

interface RenderedText {
  container: HTMLElement
  /** Element of the paragraph to which the list scrolls. */
  item?: HTMLElement
  scrollTop: number
}

/**
 * Returns the scroll position `top` if another position in the text, `requiredTop`, is visible there. Otherwise,
 * returns the nearest scroll position at which it is.
 */
export function adjustScrollTop(
  top: number,
  requiredTop: number,
  viewHeight: number,
  toolbarHeight: number,
): number {
  if (top - requiredTop > toolbarHeight) return requiredTop - toolbarHeight
  return requiredTop - top > viewHeight ? requiredTop - viewHeight : top
}

/**
 * Returns the scroll position at which a target is just below the toolbar. This is its distance from the top of the
 * list, because the list itself begins below the toolbar.
 */
export function getTargetScrollTop(target: ScrollTarget, text: RenderedText): number {
  const { container, item, scrollTop } = text
  const { startIndex, scrollParaId, requiredLocator, openOffset, skipsHeader } = target
  let top = 0
  if (item && (startIndex > 0 || skipsHeader)) {
    // In the first paragraph, the target is always the top of the paragraph, even if a later line was requested.
    const lineTop = startIndex > 0 ? findFirstLineTop(scrollParaId, container) : undefined
    top = (lineTop ?? item.getBoundingClientRect().top) - container.getBoundingClientRect().top
  }
  top += openOffset
  const requiredTop = findFirstLineTop(requiredLocator, container)
  if (requiredTop === undefined) return top
  const toolbarHeight = readerViewport.getTop()
  const viewHeight = readerViewport.getBottom() - toolbarHeight
  return adjustScrollTop(top, requiredTop + scrollTop, viewHeight, toolbarHeight)
}
