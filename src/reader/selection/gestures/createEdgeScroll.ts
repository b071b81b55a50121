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
  let step: { stop?: () => void } | undefined
  /** True while the loop in `scrollAtEdge` runs. */
  let isLooping = false

  function stop(): void {
    pointerEvent = undefined
    step?.stop?.()
    step = undefined
    engine.resetCurrentPositionOutside()
  }

  /** Returns false if the text did not move because it ends there, or because there is no element to scroll. */
  async function scrollOneStep(direction: SelectionDirection): Promise<boolean> {
    const scroller = getters['PublicationStore/getScrollElement']()
    if (!scroller) return false
    const { scrollTop } = scroller
    const target = scrollTop + (direction === SelectionDirections.TOP ? -STEP_DISTANCE : STEP_DISTANCE)
    const selector = getters['PublicationStore/getScrollElementSelector']
    const { promise, animateScroll } = animatedScroll(selector, target, STEP_DURATION, {
      stopsOnUserScroll: false,
    })
    step = animateScroll ?? {}
    await promise
    return scroller.scrollTop !== scrollTop
  }

  /** Returns undefined if the pointer is not at an edge. */
  function getScrollDirection(): SelectionDirection | undefined {
    const { topOutside, bottomOutside } = engine.currentPositionOutside
    if (topOutside) return SelectionDirections.TOP
    return bottomOutside ? SelectionDirections.BOTTOM : undefined
  }

  return {
    isScrolling: () => step !== undefined,
    async scrollAtEdge(event) {
      pointerEvent = event
      if (isLooping) return
      isLooping = true
      for (let direction = getScrollDirection(); direction; direction = getScrollDirection()) {
        await scrollOneStep(direction)
        await PromiseUtils.wait(PAUSE_DURATION)
        step = undefined
      }
      isLooping = false
    },
    extendToPointer() {
      if (pointerEvent) engine.addHighlightByEvent(pointerEvent)
    },
    async scrollToHandle() {
      stop()
      if (!engine.decoratedLocator || engine.fullSelected) return
      const isStart = engine.direction === SelectionDirections.TOP
      if (!isStart && engine.direction !== SelectionDirections.BOTTOM) return
      const handle = isStart ? engine.startBorder : engine.endBorder
      const isOutside = () => (isStart ? engine.isStartBorderOutside() : engine.isEndBorderOutside())
      const isAbove = handle !== undefined && engine.isTopOutside(handle.getBoundingClientRect().top)
      const direction = isAbove ? SelectionDirections.TOP : SelectionDirections.BOTTOM
      let hasMoved = true
      while (hasMoved && isOutside()) hasMoved = await scrollOneStep(direction)
      step = undefined
    },
    stop,
  }
}
