import { AppConstants } from '@/core/constants/AppConstants'
import { Utils } from '@/core/utilities/Utils'
import { getProgressToolbarHeight } from '@/reader/publication/scrolling/getProgressToolbarHeight'
import type { InTextLocator } from '@/reader/text/LocatorModel'
import { PointLocatorUtils } from '@/reader/text/PointLocatorUtils'
import { readerViewport } from '@/reader/text/readerViewport'

export interface ViewportSides {
  inViewPortTop: boolean
  inViewPortBottom: boolean
  inViewPortLeft: boolean
  inViewPortRight: boolean
}

/**
 * The part of the window in which text is visible, in px. If no text is visible, `bottom` is not greater than `top`.
 */
export interface VisibleArea {
  top: number
  bottom: number
  centerX: number
}

export type ScrollStrategyName = 'onHtmlScroll' | 'onElementScroll'

/**
 * Knows which element scrolls the text, and which part of the text is visible. A content offset is the distance in px
 * from the top of the scrolled content.
 */
export abstract class ScrollStrategy {
  abstract readonly strategy: ScrollStrategyName
  /** A selector of the element that scrolls. */
  abstract readonly targetElementSelector: string
  /** A CSS class of the same element. */
  abstract readonly scrollClassName: string
  /** Whether the scrubber must be moved when the text scrolls. If the whole page scrolls, it moves with the text. */
  abstract readonly needReposition: boolean
  /** The CSS class of the element that contains the text. */
  readonly scrollAreaClassName: string = 'scroll'
  /** Whether the text is shown in a preview. */
  isViewMode: boolean

  constructor(isViewMode = false) {
    this.isViewMode = isViewMode
  }

  /** Returns the values of `y` between which the text is visible. `calcInViewPortParams` explains `y`. */
  protected abstract getVisibleOffsets(scrollTop: number, viewport: DOMRect): [top: number, bottom: number]
  abstract getViewportRect(): DOMRect | undefined
  /**
   * Returns how far an element is below the top of the window or, if the whole page scrolls, below the upper toolbar.
   * In px.
   */
  abstract getElementYPos(element: Element): number
  /** Converts a distance from the top of the window to a content offset. */
  abstract getElementTopOffset(clientY: number): number
  /** Returns the scroll position if the whole page scrolls, otherwise 0. Only used in a log message. */
  abstract correctionForAbsPosition(): number
  /** Returns the object that emits the scroll events. */
  abstract getScrollListenerElement(): Window | HTMLElement | null

  getScrollStrategy(): ScrollStrategyName {
    return this.strategy
  }

  getScrollElSelector(): string {
    return this.targetElementSelector
  }

  getScrollClassName(): string {
    return this.scrollClassName
  }

  getNeedReposition(): boolean {
    return this.needReposition
  }

  getScrollAreaClassName(): string {
    return this.scrollAreaClassName
  }

  getScrollElement(): HTMLElement | null {
    return document.querySelector<HTMLElement>(`.${this.scrollClassName}`)
  }

  setIsViewMode(isViewMode: boolean): void {
    this.isViewMode = isViewMode
  }

  /** Checks each side of the visible area. `y` is the distance from the top of the window, plus the scroll position. */
  calcInViewPortParams(x: number, y: number): ViewportSides {
    const viewport = this.getViewportRect()
    if (!viewport) throw new Error('No scroll element in this page')
    const [top, bottom] = this.getVisibleOffsets(this.getScrollElement()?.scrollTop ?? 0, viewport)
    return {
      inViewPortTop: y > top,
      inViewPortBottom: y < bottom,
      inViewPortLeft: x >= viewport.x,
      inViewPortRight: x <= viewport.x + viewport.width,
    }
  }

  isPointInViewPort(x: number, y: number): boolean {
    return Object.values(this.calcInViewPortParams(x, y)).every(Boolean)
  }

  /** Returns the area between the toolbars. In a preview, returns the visible part of the text's frame. */
  getVisibleArea(): VisibleArea {
    const top = readerViewport.getTop()
    const bottom = window.innerHeight - Utils.getSafeAreaInsetBottom()
    // The frame is measured, not the text, which can be larger.
    const scrollBlock = this.isViewMode && document.querySelector(`.${AppConstants.SCROLL_BLOCK_CLASS}`)
    if (!scrollBlock)
      return { top, bottom: bottom - getProgressToolbarHeight(), centerX: window.innerWidth / 2 }
    const block = scrollBlock.getBoundingClientRect()
    // On narrow screens, the toolbar of the Vorla edition is higher, because it contains a search field.
    const toolbar = document.querySelector('.application-toolbar-content')?.getBoundingClientRect()
    return {
      top: Math.max(top, toolbar?.bottom ?? 0, block.top),
      bottom: Math.min(bottom, block.bottom),
      centerX: (block.left + block.right) / 2,
    }
  }

  /** Returns the word at a third of the screen's height. In a preview, only its visible area counts. */
  getThirdScreenLocator(): InTextLocator {
    const element = this.getScrollElement()
    const viewport = this.getViewportRect()
    if (!element || !viewport) throw new Error('No scroll element in this page')
    let { bottom } = viewport
    if (this.isViewMode) {
      const area = this.getVisibleArea()
      // `PointLocatorUtils` divides this by 3. The result is `top + (bottom - top) / 3`, a third of the way down the
      // area.
      bottom = 2 * area.top + area.bottom
    }
    return PointLocatorUtils.getThirdScreenLocator(element, viewport.x, bottom)
  }

  /** Returns the fields as JSON text, not as an object. */
  toJSON(): string {
    return JSON.stringify({
      strategy: this.strategy,
      targetElementSelector: this.targetElementSelector,
      scrollClassName: this.scrollClassName,
      needReposition: this.needReposition,
      scrollAreaClassName: this.scrollAreaClassName,
      isViewMode: this.isViewMode,
    })
  }
}
