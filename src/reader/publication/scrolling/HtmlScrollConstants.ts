import { AppConstants } from '@/core/constants/AppConstants'
import { ReaderLayoutConstants } from '@/core/constants/reader/ReaderLayoutConstants'
import { ScrollStrategy } from '@/reader/publication/scrolling/ScrollStrategy'
import { readerViewport } from '@/reader/text/readerViewport'

/**
 * Returns how much of the text the toolbars cover at the top and at the bottom, in px. Unlike in `readerViewport`, the
 * bottom does not include a phone's safe area inset.
 */
const getToolbarHeights = (): { top: number; bottom: number } => ({
  top: readerViewport.getTop(),
  bottom: ReaderLayoutConstants.PROGRESS_TOOLBAR_HEIGHT,
})

/** The scroll strategy for the reader: the whole page scrolls, under the toolbars. */
export class HtmlScrollConstants extends ScrollStrategy {
  readonly strategy = 'onHtmlScroll'
  readonly targetElementSelector = AppConstants.PUBLICATION_SCROLL_ELEMENT
  readonly scrollClassName = AppConstants.PUBLICATION_SCROLL_CLASS
  readonly needReposition = false

  /** Returns a rectangle that begins below the upper toolbar and has the height of the whole window. */
  getViewportRect(): DOMRect | undefined {
    const element = this.getScrollElement()
    if (!element) return undefined
    const { top, width } = element.getBoundingClientRect()
    // If the page is scrolled by 300 px, `top` is -300 and `scrollTop` is 300, so they cancel each other out.
    return new DOMRect(
      0,
      Math.abs(top) - element.scrollTop + getToolbarHeights().top,
      width,
      window.innerHeight,
    )
  }

  protected getVisibleOffsets(scrollTop: number, { height }: DOMRect): [number, number] {
    const covered = this.isViewMode ? { top: 0, bottom: 0 } : getToolbarHeights()
    return [scrollTop + covered.top, scrollTop + height - covered.bottom]
  }

  getElementYPos(element: Element): number {
    return element.getBoundingClientRect().top - ReaderLayoutConstants.TOOLBAR_HEIGHT
  }

  getElementTopOffset(clientY: number): number {
    const element = this.getScrollElement()
    return element ? Math.round(clientY - element.getBoundingClientRect().top) : 0
  }

  correctionForAbsPosition(): number {
    return this.getScrollElement()?.scrollTop ?? 0
  }

  getScrollListenerElement(): Window {
    return window
  }
}
