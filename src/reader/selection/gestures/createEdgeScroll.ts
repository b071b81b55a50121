import type { AppStore } from '@/core/readerStore'
import { animatedScroll } from '@/reader/publication/scrolling/animatedScroll'
import { type SelectionDirection, SelectionDirections } from '@/reader/selection/selectionTypes'
import type { TextSelectionEngine } from '@/reader/selection/TextSelectionEngine'

const STEP = 200
const STEP_DURATION = 300
const PAUSE = 300

export interface EdgeScroll {
  /** A step and the pause after it. */
  isStepping(): boolean
  /** Brings more text when the pointer has come to the edge of the screen. */
  followPointer(): Promise<void>
  /** Brings the handle that was moved back from under a toolbar. */
  revealHandle(): Promise<void>
  stop(): void
}

export function createEdgeScroll({ getters }: AppStore, engine: TextSelectionEngine): EdgeScroll {
  let step: { stop?: () => void } | undefined
  let pause: ReturnType<typeof setTimeout> | undefined

  function stop(): void {
    clearTimeout(pause)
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
    const { promise, animateScroll } = animatedScroll(selector, target, STEP_DURATION, { givesWay: false })
    step = animateScroll ?? {}
    await promise
    clearTimeout(pause)
    pause = setTimeout(stop, PAUSE)
    return scroller.scrollTop !== scrollTop
  }

  return {
    isStepping: () => step !== undefined,
    async followPointer() {
      const { topOutside, bottomOutside } = engine.currentPositionOutside
      if (step || !(topOutside || bottomOutside)) return
      await scroll(topOutside ? SelectionDirections.TOP : SelectionDirections.BOTTOM)
    },
    async revealHandle() {
      if (!engine.decoratedLocator || engine.fullSelected) return
      const isStart = engine.direction === SelectionDirections.TOP
      if (!isStart && engine.direction !== SelectionDirections.BOTTOM) return
      const border = isStart ? engine.startBorder : engine.endBorder
      const isOutside = () => (isStart ? engine.isStartBorderOutside() : engine.isEndBorderOutside())
      const isAbove = border !== undefined && engine.isTopOutside(border.getBoundingClientRect().top)
      const direction = isAbove ? SelectionDirections.TOP : SelectionDirections.BOTTOM
      while (isOutside() && (await scroll(direction)));
      if (step) stop()
    },
    stop,
  }
}
