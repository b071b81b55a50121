import { AppConstants } from '@/core/constants/AppConstants'
import { ScrollStrategy } from '@/reader/publication/scrolling/ScrollStrategy'

/** The scroll strategy for a list of paragraphs that scrolls inside the page, for example in a preview. */
export class ElementScrollConstants extends ScrollStrategy {
  readonly strategy = 'onElementScroll'
  readonly targetElementSelector = AppConstants.PUBLICATION_VIRTUAL_LIST_SCROLL_ELEMENT
  readonly scrollClassName = AppConstants.PUBLICATION_VIRTUAL_LIST_SCROLL_CLASS
  readonly needReposition = true

  getViewportRect(): DOMRect | undefined {
    return this.getScrollElement()?.getBoundingClientRect()
  }

  protected getVisibleOffsets(scrollTop: number, { height, top }: DOMRect): [number, number] {
    // The result is measured from the top of the window. In a preview, the scroll element can begin below it.
    const shift = this.isViewMode ? top : 0
    return [scrollTop + shift, scrollTop + height + shift]
  }

  getElementYPos(element: Element): number {
    return element.getBoundingClientRect().top
  }

  getElementTopOffset(clientY: number): number {
    const element = this.getScrollElement()
    return element ? element.scrollTop + clientY - element.getBoundingClientRect().top : 0
  }

  correctionForAbsPosition(): number {
    return 0
  }

  getScrollListenerElement(): HTMLElement | null {
    return this.getScrollElement()
  }
}
