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

/** What of the screen shows the text, in window coordinates; empty when that is nothing. */
export interface VisibleArea {
  top: number
  bottom: number
  /** Halfway between its sides. */
  centerX: number
}

export type ScrollStrategyName = 'onHtmlScroll' | 'onElementScroll'

/** What scrolls the text, and where things then are on the screen. Content offsets count from the scrolled top. */
export abstract class ScrollStrategy {
  abstract readonly strategy: ScrollStrategyName
  abstract readonly targetElementSelector: string
  abstract readonly scrollClassName: string
  abstract readonly needReposition: boolean
  readonly scrollAreaClassName: string = 'scroll'
  isViewMode: boolean

  constructor(isViewMode = false) {
    this.isViewMode = isViewMode
  }

  /** First and last visible content offset. */
  protected abstract getVisibleOffsets(scrollTop: number, viewport: DOMRect): [top: number, bottom: number]
  abstract getViewportRect(): DOMRect | undefined
  abstract getElementYPos(element: Element): number
  abstract getElementTopOffset(clientY: number): number
  abstract correctionForAbsPosition(): number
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

  calcInViewPortParams(x: number, y: number): ViewportSides {
    const viewport = this.getViewportRect()
    if (!viewport) throw new Error('Nothing scrolls in this page')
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

  /** The window between the toolbars. In another page it is the frame of the text, as far as the window shows it. */
  getVisibleArea(): VisibleArea {
    const top = readerViewport.getTop()
    const bottom = window.innerHeight - Utils.getSafeAreaInsetBottom()
    // The text itself may reach beyond its frame.
    const frame = this.isViewMode && document.querySelector(`.${AppConstants.SCROLL_BLOCK_CLASS}`)
    if (!frame) return { top, bottom: bottom - getProgressToolbarHeight(), centerX: window.innerWidth / 2 }
    const shown = frame.getBoundingClientRect()
    // On narrow screens one edition has a field for the search below its toolbar.
    const toolbar = document.querySelector('.application-toolbar-content')?.getBoundingClientRect()
    return {
      top: Math.max(top, toolbar?.bottom ?? 0, shown.top),
      bottom: Math.min(bottom, shown.bottom),
      centerX: (shown.left + shown.right) / 2,
    }
  }

  /** The word at a third of the screen's height, or of what can be seen of a frame. */
  getThirdScreenLocator(): InTextLocator {
    const element = this.getScrollElement()
    const viewport = this.getViewportRect()
    if (!element || !viewport) throw new Error('Nothing scrolls in this page')
    let { bottom } = viewport
    if (this.isViewMode) {
      const area = this.getVisibleArea()
      bottom = 2 * area.top + area.bottom
    }
    return PointLocatorUtils.getThirdScreenLocator(element, viewport.x, bottom)
  }

  toJSON(): string {
    const {
      strategy,
      targetElementSelector,
      scrollClassName,
      needReposition,
      scrollAreaClassName,
      isViewMode,
    } = this
    return JSON.stringify({
      strategy,
      targetElementSelector,
      scrollClassName,
      needReposition,
      scrollAreaClassName,
      isViewMode,
    })
  }
}
