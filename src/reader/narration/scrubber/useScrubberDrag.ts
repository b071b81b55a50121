import { onBeforeUnmount, onMounted, type Ref, ref, watch } from 'vue'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { isNetworkError } from '@/core/isNetworkError'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { beginRequest } from '@/reader/narration/beginRequest'
import { findWordUnderBand } from '@/reader/narration/scrubber/findWordUnderBand'
import type { ScrubberEvent } from '@/reader/publication/events/ScrubberEvent'
import type { AnimatedScroll } from '@/reader/publication/facade/PublicationState'
import { animatedScroll } from '@/reader/publication/scrolling/animatedScroll'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import { deserialize, InTextRangeLocator } from '@/reader/text/LocatorModel'
import { WordElementUtils } from '@/reader/text/WordElementUtils'

interface DraggedBand {
  frame: Readonly<Ref<HTMLElement | null>>
  word: Readonly<Ref<Element | null>>
  /** The height on the screen that stands for the word's own while the band is dragged. */
  draggedY: Ref<number | undefined>
  reposition: () => void
}

interface Drag {
  isDragging: Readonly<Ref<boolean>>
  grab: (event: MouseEvent | TouchEvent) => void
}

const EDGE_STEP = 300
const EDGE_STEP_TIME = 1500
const DROP_DELAY = 500

const logger = getLogger('Scrubber')

const getPointerY = (event: MouseEvent | TouchEvent): number =>
  ContentDomUtils.getCoordinatesFromEvent(event).clientY

/** Lets the reader take the band to another line, from which the narration then goes on. */
export function useScrubberDrag(
  { frame, word, draggedY, reposition }: DraggedBand,
  emit: (event: ScrubberEvent) => void,
): Drag {
  const store = useAppStore()
  const { getters } = store
  const isDragging = ref(false)
  let grabbedY = 0
  let pointerY = 0
  /** From the word to the pointer. */
  let offset = 0
  let edgeScroll: AnimatedScroll | undefined

  function setDragging(value: boolean): void {
    isDragging.value = value
    if (!value) draggedY.value = undefined
    store.commit('PlaybackStore/setIsDragging', value)
  }

  function stopEdgeScroll(): void {
    edgeScroll?.stop?.()
    edgeScroll = undefined
  }

  function follow(): void {
    draggedY.value = pointerY - offset
    reposition()
  }

  function grab(event: MouseEvent | TouchEvent): void {
    event.preventDefault()
    if (!word.value) return
    try {
      grabbedY = pointerY = getPointerY(event)
      offset = pointerY - getters['PublicationStore/getElementYPos'](word.value)
      void store.dispatch('PlaybackStore/pause')
      setDragging(true)
      follow()
    } catch (error) {
      logger.error(`Error while grabbing scrubber: ${(error as Error).stack}`)
      setDragging(false)
    }
  }

  /** Goes on in steps for as long as the pointer stays beyond the text. */
  async function scrollAtEdge(): Promise<void> {
    const scrolled = getters['PublicationStore/getScrollElement']()
    if (!scrolled || edgeScroll || !isDragging.value) return
    const { left } = scrolled.getBoundingClientRect()
    const sides = getters['PublicationStore/getInViewPortParams'](left, pointerY + scrolled.scrollTop)
    if (sides.inViewPortTop && sides.inViewPortBottom) return
    const target = scrolled.scrollTop + (sides.inViewPortTop ? EDGE_STEP : -EDGE_STEP)
    const selector = getters['PublicationStore/getScrollElementSelector']
    const { promise, animateScroll } = animatedScroll(selector, target, EDGE_STEP_TIME)
    edgeScroll = animateScroll
    await promise
    if (edgeScroll !== animateScroll) return
    edgeScroll = undefined
    await scrollAtEdge()
  }

  function move(event: MouseEvent | TouchEvent): void {
    if (!isDragging.value) return
    pointerY = getPointerY(event)
    follow()
    void scrollAtEdge()
  }

  function isOutside({ top, bottom }: DOMRect): boolean {
    const scrollTop = getters['PublicationStore/getScrollElement']()?.scrollTop ?? 0
    const x = getters['PublicationStore/getViewportRect']()?.left ?? 0
    return [top, bottom].some((y) => !getters['PublicationStore/checkPointInViewPort'](x, y + scrollTop))
  }

  async function playFromScreen(bookId: string): Promise<void> {
    const isNewest = beginRequest(store)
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

  async function drop(box: DOMRect, current: Element): Promise<void> {
    const bookId = getters['OpenParameterStore/getPublicationId'] ?? ''
    try {
      if (isOutside(box)) await playFromScreen(bookId)
      else await playFromWord(bookId, findWordUnderBand(store, current, box) ?? current)
    } catch (error) {
      reposition()
      logger.error(`Error while preparing audio after drop scrubber: ${error}`)
      emit({ type: isNetworkError(error) ? ErrorTypes.NETWORK_ERROR : 'scrubberError', data: error })
    }
  }

  function release({ type }: Event): void {
    if (!isDragging.value) return
    stopEdgeScroll()
    const box = frame.value?.getBoundingClientRect()
    const isMoved = type !== 'touchcancel' && box && Math.abs(pointerY - grabbedY) >= box.height / 2
    setDragging(false)
    // Without a move it goes back; a moved one stays where it was let go until the narration goes on.
    if (isMoved && word.value) void drop(box, word.value)
    else reposition()
  }

  const onScroll = (): void => {
    if (isDragging.value) follow()
  }

  const listening = new AbortController()
  onMounted(() => {
    const { signal } = listening
    for (const type of ['mousemove', 'touchmove'] as const) window.addEventListener(type, move, { signal })
    for (const type of ['mouseup', 'touchend', 'touchcancel'] as const) {
      window.addEventListener(type, release, { signal })
    }
    window.addEventListener('scroll', onScroll, { signal, capture: true, passive: true })
  })
  onBeforeUnmount(() => {
    listening.abort()
    stopEdgeScroll()
  })
  watch(
    () => getters['PlaybackStore/isPlaying'],
    (isPlaying) => isPlaying && stopEdgeScroll(),
  )

  return { isDragging, grab }
}
