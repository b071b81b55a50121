import type { AppStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { animatedScroll } from '@/reader/publication/scrolling/animatedScroll'
import { type SelectionDirection, SelectionDirections } from '@/reader/selection/selectionTypes'
import type { MouseOrTouchEvent, TextSelectionEngine } from '@/reader/selection/TextSelectionEngine'

/** The distance of one scroll step, in px. */
const STEP_DISTANCE = 200
/** The duration of a scroll step and of the pause after it, in ms. */
const STEP_DURATION = 300
const PAUSE_DURATION = 300

/** Scrolls the text while the user selects beyond its visible part. */
export interface EdgeScroll {
  /** True during a scroll step and the pause after it. */
  isScrolling(): boolean
  /** Scrolls step by step while the pointer is at the upper or lower edge of the visible text, or beyond it. */
  scrollAtEdge(event: MouseOrTouchEvent): Promise<void>
  /** Extends the selection to the text that scrolling has moved under the pointer. */
  extendToPointer(): void
  /** Scrolls until the handle at the moved end of the selection is not behind a toolbar. */
  scrollToHandle(): Promise<void>
  stop(): void
}

export function createEdgeScroll({ getters }: AppStore, engine: TextSelectionEngine): EdgeScroll {
  /** The last event of the pointer that selects. */
  let pointerEvent: MouseOrTouchEvent | undefined
  /** The current scroll step. It stays set during the pause after the step. */
  let currentStep: { stop?: () => void } | undefined
  /** True while `scrollAtEdge` scrolls. */
  let isScrollingAtEdge = false

  /** Returns false if the text did not move because it ends there, or because there is no element to scroll. */
  async function scrollOneStep(direction: SelectionDirection): Promise<boolean> {
    const scroller = getters['PublicationStore/getScrollElement']()
    if (!scroller) return false
    const oldScrollTop = scroller.scrollTop
    const distance = direction === SelectionDirections.TOP ? -STEP_DISTANCE : STEP_DISTANCE
    const selector = getters['PublicationStore/getScrollElementSelector']
    const { promise, animateScroll } = animatedScroll(selector, oldScrollTop + distance, STEP_DURATION, {
      stopsOnUserScroll: false,
    })
    currentStep = animateScroll ?? {}
    await promise
    return scroller.scrollTop !== oldScrollTop
  }

  /** Returns the direction of the edge at which the pointer is, or undefined if it is at none. */
  function findEdgeDirection(): SelectionDirection | undefined {
    const { topOutside, bottomOutside } = engine.currentPositionOutside
    if (topOutside) return SelectionDirections.TOP
    return bottomOutside ? SelectionDirections.BOTTOM : undefined
  }

  async function scrollAtEdge(event: MouseOrTouchEvent): Promise<void> {
    pointerEvent = event
    if (isScrollingAtEdge) return
    isScrollingAtEdge = true
    let direction = findEdgeDirection()
    while (direction) {
      await scrollOneStep(direction)
      await PromiseUtils.wait(PAUSE_DURATION)
      currentStep = undefined
      direction = findEdgeDirection()
    }
    isScrollingAtEdge = false
  }

  function stop(): void {
    pointerEvent = undefined
    currentStep?.stop?.()
    currentStep = undefined
    // Also ends the loop in `scrollAtEdge`.
    engine.resetCurrentPositionOutside()
  }

  async function scrollToHandle(): Promise<void> {
    stop()
    const hasMovedEnd = engine.direction !== SelectionDirections.INLINE
    // `fullSelected` is still true after a click that has selected nothing new. Such a click must not scroll the text.
    if (!engine.decoratedLocator || engine.fullSelected || !hasMovedEnd) return
    const isStart = engine.direction === SelectionDirections.TOP
    const handle = isStart ? engine.startBorder : engine.endBorder
    const isHandleHidden = () => (isStart ? engine.isStartBorderOutside() : engine.isEndBorderOutside())
    const isAbove = handle !== undefined && engine.isTopOutside(handle.getBoundingClientRect().top)
    const direction = isAbove ? SelectionDirections.TOP : SelectionDirections.BOTTOM
    let canScroll = true
    while (canScroll && isHandleHidden()) canScroll = await scrollOneStep(direction)
    currentStep = undefined
  }

  return {
    isScrolling: () => currentStep !== undefined,
    scrollAtEdge,
    extendToPointer() {
      if (pointerEvent) engine.addHighlightByEvent(pointerEvent)
    },
    scrollToHandle,
    stop,
  }
}
