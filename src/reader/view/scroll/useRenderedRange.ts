import { isEqual } from 'es-toolkit'
import { nextTick, onScopeDispose, type Ref, shallowRef, type ShallowRef, watch } from 'vue'
import { getRangeAround, moveRangeTowards, type RenderedRange } from '@/reader/view/scroll/RenderedRange'
import { textPrinter } from '@/reader/view/scroll/textPrinter'

interface RenderedRangeOptions {
  /** Number of paragraphs of the publication. */
  totalItems: Readonly<Ref<number>>
  /** Number of paragraphs to render before and after the first visible one. */
  countPerSide: Readonly<Ref<number>>
  getFirstVisibleIndex: () => number
}

interface RenderedRangeControls {
  renderedRange: Readonly<ShallowRef<RenderedRange>>
  /** Returns the range that is rendered when all frames of `updateRenderedRange` are over. */
  getWantedRange: () => RenderedRange
  /** Adds and removes a few paragraphs in each frame, until those around the first visible one are rendered. */
  updateRenderedRange: () => void
  /** Renders this many paragraphs before and after the first visible one, and no more until `allowMoreText`. */
  renderFirstScreen: (countPerSide: number) => void
  /** Ends the limit of `renderFirstScreen`. The next call of `updateRenderedRange` then adds paragraphs. */
  allowMoreText: () => void
}

/** Rendering more paragraphs than this in one frame could delay it. */
const PARAGRAPHS_PER_FRAME = 4
/**
 * If more paragraphs than this are missing because the user scrolls fast, twice as many are rendered in each frame. A
 * delayed frame is better than an empty screen.
 */
const FAR_BEHIND_COUNT = 30

/** Returns the range to render in the next frame. */
function getNextRange(range: RenderedRange, wantedRange: RenderedRange): RenderedRange {
  const missingCount = Math.max(
    Math.abs(wantedRange.start - range.start),
    Math.abs(wantedRange.end - range.end),
  )
  const isFarBehind = missingCount > FAR_BEHIND_COUNT
  return moveRangeTowards(range, wantedRange, isFarBehind ? 2 * PARAGRAPHS_PER_FRAME : PARAGRAPHS_PER_FRAME)
}

/** Chooses which paragraphs are rendered: those around the first visible one or, for printing, all of them. */
export function useRenderedRange(options: RenderedRangeOptions): RenderedRangeControls {
  const { totalItems, countPerSide, getFirstVisibleIndex } = options
  const renderedRange = shallowRef<RenderedRange>({ start: 0, end: 0 })
  let isMoreTextAllowed = false
  let isPrinting = false
  let animationFrame = 0

  const getWantedRange = (): RenderedRange =>
    isPrinting
      ? { start: 0, end: totalItems.value }
      : getRangeAround(getFirstVisibleIndex(), countPerSide.value, totalItems.value)

  function updateRenderedRange(): void {
    cancelAnimationFrame(animationFrame)
    if (!isMoreTextAllowed) return
    const wantedRange = getWantedRange()
    renderedRange.value = getNextRange(renderedRange.value, wantedRange)
    if (!isEqual(renderedRange.value, wantedRange)) {
      animationFrame = requestAnimationFrame(updateRenderedRange)
    }
  }

  function renderFirstScreen(count: number): void {
    isMoreTextAllowed = false
    cancelAnimationFrame(animationFrame)
    renderedRange.value = getRangeAround(getFirstVisibleIndex(), count, totalItems.value)
  }

  // The number of paragraphs changes while a compilation is edited.
  watch([totalItems, countPerSide], updateRenderedRange)

  const unregisterPrinting = textPrinter.register(async () => {
    isPrinting = true
    cancelAnimationFrame(animationFrame)
    renderedRange.value = getWantedRange()
    await nextTick()
    return () => {
      isPrinting = false
      updateRenderedRange()
    }
  })

  onScopeDispose(() => {
    unregisterPrinting()
    cancelAnimationFrame(animationFrame)
  })

  return {
    renderedRange,
    getWantedRange,
    updateRenderedRange,
    renderFirstScreen,
    allowMoreText: () => {
      isMoreTextAllowed = true
    },
  }
}
