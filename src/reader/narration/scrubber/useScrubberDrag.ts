import { onBeforeUnmount, onMounted, type Ref, ref, watch } from 'vue'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { isNetworkError } from '@/core/isNetworkError'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { beginPlaybackRequest } from '@/reader/narration/beginPlaybackRequest'
import { findWordUnderScrubber } from '@/reader/narration/scrubber/findWordUnderScrubber'
import type { ScrubberEvent } from '@/reader/publication/events/ScrubberEvent'
import type { AnimatedScrollHandle } from '@/reader/publication/facade/PublicationState'
import { animatedScroll } from '@/reader/publication/scrolling/animatedScroll'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { WordElementUtils } from '@/reader/text/WordElementUtils'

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
/** In ms. Delay after the scrubber was dropped outside the visible text, before the narration starts. */
const DROP_DELAY = 500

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
  let pointerOffset = 0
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
    draggedY.value = pointerY - pointerOffset
    updatePosition()
  }

  function startDragging(event: MouseEvent | TouchEvent): void {
    event.preventDefault()
    if (!word.value) return
    try {
      startY = pointerY = getPointerY(event)
      pointerOffset = pointerY - getters['PublicationStore/getElementYPos'](word.value)
      void store.dispatch('PlaybackStore/pause')
      setDragging(true)
      moveScrubberToPointer()
    } catch (error) {
      logger.error(`Error while grabbing scrubber: ${(error as Error).stack}`)
      setDragging(false)
    }
  }

  /** Scrolls for as long as the pointer is above or below the visible text. */
  async function scrollTowardsPointer(): Promise<void> {
    const scrollElement = getters['PublicationStore/getScrollElement']()
    if (!scrollElement || edgeScroll || !isDragging.value) return
    const { left } = scrollElement.getBoundingClientRect()
    const sides = getters['PublicationStore/getInViewPortParams'](left, pointerY + scrollElement.scrollTop)
    if (sides.inViewPortTop && sides.inViewPortBottom) return
    const distance = sides.inViewPortTop ? EDGE_SCROLL_DISTANCE : -EDGE_SCROLL_DISTANCE
    const target = scrollElement.scrollTop + distance
    const selector = getters['PublicationStore/getScrollElementSelector']
    const { promise, animateScroll } = animatedScroll(selector, target, EDGE_SCROLL_DURATION, {
      // Otherwise each movement of the finger that drags the scrubber would stop this scroll.
      stopsOnUserScroll: false,
    })
    edgeScroll = animateScroll
    await promise
    // `stopEdgeScroll` was called in the meantime.
    if (edgeScroll !== animateScroll) return
    edgeScroll = undefined
    await scrollTowardsPointer()
  }

  function onPointerMove(event: MouseEvent | TouchEvent): void {
    if (!isDragging.value) return
    pointerY = getPointerY(event)
    moveScrubberToPointer()
    void scrollTowardsPointer()
  }

  function isPartlyHidden({ top, bottom }: DOMRect): boolean {
    const scrollTop = getters['PublicationStore/getScrollElement']()?.scrollTop ?? 0
    const x = getters['PublicationStore/getViewportRect']()?.left ?? 0
    return [top, bottom].some((y) => !getters['PublicationStore/checkPointInViewPort'](x, y + scrollTop))
  }

  /** Plays from the word that is a third of the way down the screen. */
  async function playFromThirdOfScreen(bookId: string): Promise<void> {
    const isNewest = beginPlaybackRequest(store)
    // Hides the scrubber until the narration starts.
    store.commit('PlaybackStore/setCurrentParaId', null)
    await PromiseUtils.wait(DROP_DELAY)
    if (!isNewest()) return
    const locatorOnThird = getters['PublicationStore/getThirdScreenLocator']()
    await store.dispatch('PlaybackStore/playOnThirdScreen', { locatorOnThird, bookId })
  }

  async function playFromWord(bookId: string, element: Element): Promise<void> {
    const locator = deserialize(WordElementUtils.getSerializedLocatorFromWordElement(element))
    if (!(locator instanceof InTextRangeLocator)) return
    const { startLocator } = locator
    const paraId = startLocator.prefixedParagraphId
    if (!getters['PublicationStore/isElementVoiced'](bookId, paraId)) return
    await store.dispatch('PlaybackStore/preloadAlignment', { paraId, bookId })
    const time = getters['PublicationStore/getTimeByLocator'](bookId, startLocator) ?? undefined
    await store.dispatch('PlaybackStore/playParagraph', { paraId, time })
  }

  async function playFromScrubber(scrubber: DOMRect, draggedWord: Element): Promise<void> {
    const bookId = getters['OpenParameterStore/getPublicationId'] ?? ''
    try {
      // The line under a partly hidden scrubber may not be visible, so a visible word is played instead.
      if (isPartlyHidden(scrubber)) await playFromThirdOfScreen(bookId)
      else await playFromWord(bookId, findWordUnderScrubber(store, draggedWord, scrubber) ?? draggedWord)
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
    // A drag by less than half the height of the scrubber is ignored.
    const isMoved = type !== 'touchcancel' && scrubber && Math.abs(pointerY - startY) >= scrubber.height / 2
    setDragging(false)
    // Without `updatePosition`, the scrubber stays where it was dropped until the narration continues there.
    if (isMoved && word.value) void playFromScrubber(scrubber, word.value)
    else updatePosition()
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
