import { onBeforeUnmount, onMounted, type Ref, ref, watch } from 'vue'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { isNetworkError } from '@/core/isNetworkError'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { playFromScrubber } from '@/reader/narration/scrubber/playFromScrubber'
import type { ScrubberEvent } from '@/reader/publication/events/ScrubberEvent'
import type { AnimatedScrollHandle } from '@/reader/publication/facade/PublicationState'
import { animatedScroll } from '@/reader/publication/scrolling/animatedScroll'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'

interface DraggedScrubber {
  /** Element of the scrubber. */
  root: Readonly<Ref<HTMLElement | null>>
  /** Element of the spoken word. */
  word: Readonly<Ref<Element | null>>
  /** Vertical position of the dragged scrubber in the window, in px. Undefined while it is not dragged. */
  draggedY: Ref<number | undefined>
  updatePosition: () => void
}

interface ScrubberDrag {
  isDragging: Readonly<Ref<boolean>>
  startDragging: (event: MouseEvent | TouchEvent) => void
}

/** In px. While the pointer is above or below the visible text, the text scrolls by this distance again and again. */
const EDGE_SCROLL_DISTANCE = 300
/** In ms. Duration of one scroll by `EDGE_SCROLL_DISTANCE`. */
const EDGE_SCROLL_DURATION = 1500

const logger = getLogger('Scrubber')

const getPointerY = (event: MouseEvent | TouchEvent): number =>
  ContentDomUtils.getCoordinatesFromEvent(event).clientY

/** Lets the user drag the scrubber to another line, from which the narration then continues. */
export function useScrubberDrag(
  { root, word, draggedY, updatePosition }: DraggedScrubber,
  emit: (event: ScrubberEvent) => void,
): ScrubberDrag {
  const store = useAppStore()
  const { getters } = store
  const isDragging = ref(false)
  /** Vertical position of the pointer when the drag started. */
  let startY = 0
  let pointerY = 0
  /** Vertical distance from the spoken word to the pointer when the drag started. */
  let distanceFromWord = 0
  /** The running scroll while the pointer is above or below the visible text. */
  let edgeScroll: AnimatedScrollHandle | undefined

  function setDragging(value: boolean): void {
    isDragging.value = value
    if (!value) draggedY.value = undefined
    store.commit('PlaybackStore/setIsDragging', value)
  }

  function stopEdgeScroll(): void {
    edgeScroll?.stop?.()
    edgeScroll = undefined
  }

  function moveScrubberToPointer(): void {
    draggedY.value = pointerY - distanceFromWord
    updatePosition()
  }

  function startDragging(event: MouseEvent | TouchEvent): void {
    event.preventDefault()
    if (!word.value) return
    try {
      startY = pointerY = getPointerY(event)
      distanceFromWord = pointerY - getters['PublicationStore/getElementYPos'](word.value)
      void store.dispatch('PlaybackStore/pause')
      setDragging(true)
      moveScrubberToPointer()
    } catch (error) {
      logger.error(`Error while grabbing scrubber: ${(error as Error).stack}`)
      setDragging(false)
    }
  }

  /** Returns 1 while the pointer is below the visible text, -1 while it is above, and otherwise 0. */
  function getEdgeScrollDirection(scrollElement: HTMLElement): -1 | 0 | 1 {
    const { left } = scrollElement.getBoundingClientRect()
    const sides = getters['PublicationStore/getInViewPortParams'](left, pointerY + scrollElement.scrollTop)
    if (!sides.inViewPortTop) return -1
    return sides.inViewPortBottom ? 0 : 1
  }

  /** Scrolls for as long as the pointer is above or below the visible text. */
  async function scrollTowardsPointer(): Promise<void> {
    const scrollElement = getters['PublicationStore/getScrollElement']()
    if (!scrollElement || edgeScroll || !isDragging.value) return
    const direction = getEdgeScrollDirection(scrollElement)
    if (direction === 0) return
    const target = scrollElement.scrollTop + direction * EDGE_SCROLL_DISTANCE
    const selector = getters['PublicationStore/getScrollElementSelector']
    const { promise, animateScroll } = animatedScroll(selector, target, EDGE_SCROLL_DURATION, {
      // Otherwise each movement of the finger that drags the scrubber would stop this scroll.
      stopsOnUserScroll: false,
    })
    edgeScroll = animateScroll
    await promise
    const wasStopped = edgeScroll !== animateScroll
    if (wasStopped) return
    edgeScroll = undefined
    await scrollTowardsPointer()
  }

  function onPointerMove(event: MouseEvent | TouchEvent): void {
    if (!isDragging.value) return
    pointerY = getPointerY(event)
    moveScrubberToPointer()
    void scrollTowardsPointer()
  }

  async function playFromLineUnderScrubber(scrubber: DOMRect, draggedWord: Element): Promise<void> {
    try {
      await playFromScrubber(store, scrubber, draggedWord)
    } catch (error) {
      updatePosition()
      logger.error(`Error while preparing audio after drop scrubber: ${error}`)
      emit({ type: isNetworkError(error) ? ErrorTypes.NETWORK_ERROR : 'scrubberError', data: error })
    }
  }

  function onPointerUp({ type }: Event): void {
    if (!isDragging.value) return
    stopEdgeScroll()
    const scrubber = root.value?.getBoundingClientRect()
    setDragging(false)
    // A drag by less than half the height of the scrubber is ignored.
    const isOnOtherLine = scrubber !== undefined && Math.abs(pointerY - startY) >= scrubber.height / 2
    // `updatePosition` moves the scrubber back to the spoken word. If the scrubber was dropped on another line, it must
    // stay there until the narration continues on that line.
    if (isOnOtherLine && word.value && type !== 'touchcancel') {
      void playFromLineUnderScrubber(scrubber, word.value)
    } else {
      updatePosition()
    }
  }

  const onScroll = (): void => {
    if (isDragging.value) moveScrubberToPointer()
  }

  const eventListeners = new AbortController()
  onMounted(() => {
    const { signal } = eventListeners
    for (const type of ['mousemove', 'touchmove'] as const)
      window.addEventListener(type, onPointerMove, { signal })
    for (const type of ['mouseup', 'touchend', 'touchcancel'] as const) {
      window.addEventListener(type, onPointerUp, { signal })
    }
    window.addEventListener('scroll', onScroll, { signal, capture: true, passive: true })
  })
  onBeforeUnmount(() => {
    eventListeners.abort()
    stopEdgeScroll()
  })
  watch(
    () => getters['PlaybackStore/isPlaying'],
    (isPlaying) => {
      if (isPlaying) stopEdgeScroll()
    },
  )

  return { isDragging, startDragging }
}
