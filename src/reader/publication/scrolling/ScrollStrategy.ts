import type { InTextLocator } from '@/reader/text/LocatorModel'
import { PointLocatorUtils } from '@/reader/text/PointLocatorUtils'

export interface ViewportSides {
  inViewPortTop: boolean
  inViewPortBottom: boolean
  inViewPortLeft: boolean
  inViewPortRight: boolean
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

  /** The word at a third of the screen's height. */
  getThirdScreenLocator(): InTextLocator {
    const element = this.getScrollElement()
    const viewport = this.getViewportRect()
    if (!element || !viewport) throw new Error('Nothing scrolls in this page')
    return PointLocatorUtils.getThirdScreenLocator(element, viewport.x, viewport.bottom)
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
