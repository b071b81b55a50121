import type { AppStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { animatedScroll } from '@/reader/publication/scrolling/animatedScroll'
import { type SelectionDirection, SelectionDirections } from '@/reader/selection/selectionTypes'
import type { MouseOrTouchEvent, TextSelectionEngine } from '@/reader/selection/TextSelectionEngine'

const STEP = 200
const STEP_DURATION = 300
const PAUSE = 300

export interface EdgeScroll {
  /** A step and the pause after it. */
  isScrolling(): boolean
  /** Brings more text for as long as the pointer is at the edge of the screen or beyond it. */
  scrollAtEdge(event: MouseOrTouchEvent): Promise<void>
  /** Other words have come under the resting pointer. */
  extendToPointer(): void
  /** Brings the end that was moved back from under a toolbar. */
  scrollToHandle(): Promise<void>
  stop(): void
}

export function createEdgeScroll({ getters }: AppStore, engine: TextSelectionEngine): EdgeScroll {
  let pointer: MouseOrTouchEvent | undefined
  let step: { stop?: () => void } | undefined
  let isFollowing = false

  function stop(): void {
    pointer = undefined
    step?.stop?.()
    step = undefined
    engine.resetCurrentPositionOutside()
  }

  /** False where the text ends, or nothing scrolls. */
  async function scroll(direction: SelectionDirection): Promise<boolean> {
    const scroller = getters['PublicationStore/getScrollElement']()
    if (!scroller) return false
    const { scrollTop } = scroller
    const target = scrollTop + (direction === SelectionDirections.TOP ? -STEP : STEP)
    const selector = getters['PublicationStore/getScrollElementSelector']
    const { promise, animateScroll } = animatedScroll(selector, target, STEP_DURATION, {
      stopsOnUserScroll: false,
    })
    step = animateScroll ?? {}
    await promise
    return scroller.scrollTop !== scrollTop
  }

  function getWantedDirection(): SelectionDirection | undefined {
    const { topOutside, bottomOutside } = engine.currentPositionOutside
    if (topOutside) return SelectionDirections.TOP
    return bottomOutside ? SelectionDirections.BOTTOM : undefined
  }

  return {
    isScrolling: () => step !== undefined,
    async scrollAtEdge(event) {
      pointer = event
      if (isFollowing) return
      isFollowing = true
      for (let wanted = getWantedDirection(); wanted; wanted = getWantedDirection()) {
        await scroll(wanted)
        await PromiseUtils.wait(PAUSE)
        step = undefined
      }
      isFollowing = false
    },
    extendToPointer() {
      if (pointer) engine.addHighlightByEvent(pointer)
    },
    async scrollToHandle() {
      stop()
      if (!engine.decoratedLocator || engine.fullSelected) return
      const isStart = engine.direction === SelectionDirections.TOP
      if (!isStart && engine.direction !== SelectionDirections.BOTTOM) return
      const border = isStart ? engine.startBorder : engine.endBorder
      const isOutside = () => (isStart ? engine.isStartBorderOutside() : engine.isEndBorderOutside())
      const isAbove = border !== undefined && engine.isTopOutside(border.getBoundingClientRect().top)
      const direction = isAbove ? SelectionDirections.TOP : SelectionDirections.BOTTOM
      while (isOutside() && (await scroll(direction)));
      step = undefined
    },
    stop,
  }
}
