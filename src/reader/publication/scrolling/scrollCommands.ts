import type { AppStore } from '@/core/readerStore'
import { animatedScroll } from '@/reader/publication/scrolling/animatedScroll'
import { readerViewport } from '@/reader/text/readerViewport'

const MS_PER_PIXEL = 5
/** In ms. */
const MAX_DURATION = 5000

export const updateIsScrolling = (store: AppStore, isScrolling: boolean): void =>
  store.commit('ContextStore/setIsScrolling', isScrolling)

function getScrollElement(store: AppStore): Element {
  const [element] = document.getElementsByClassName(store.getters['PublicationStore/getScrollClassName'])
  if (!element) throw new Error('No scroll element in this page')
  return element
}

export function stopAnimateScroll(store: AppStore): void {
  const running = store.getters['PublicationStore/getAnimateScroll']
  if (!running) return
  running.stop?.()
  updateIsScrolling(store, false)
  store.commit('PublicationStore/setAnimateScroll', null)
}

/** Scrolls the text by a distance in px. The default duration depends on the distance. */
export async function animatedScrollToDelta(
  store: AppStore,
  delta: number,
  duration = Math.min(Math.abs(Math.round(delta * MS_PER_PIXEL)), MAX_DURATION),
): Promise<{ isAnimated: true }> {
  // `stopAnimateScroll` would also reset the flag `isScrolling`, which the caller may have set for this new scroll.
  store.getters['PublicationStore/getAnimateScroll']?.stop?.()
  const target = getScrollElement(store).scrollTop + delta
  const selector = store.getters['PublicationStore/getScrollElementSelector']
  const { promise, animateScroll = null } = animatedScroll(selector, target, duration)
  store.commit('PublicationStore/setAnimateScroll', animateScroll)
  return promise
}

/** Returns how far a paragraph is below the upper toolbar, in px, or undefined if it is not rendered. */
function getDistanceToPara(paraId: string): number | undefined {
  const element = document.getElementById(paraId)
  return element ? element.getBoundingClientRect().top - readerViewport.getTop() : undefined
}

/** Scrolls until a paragraph begins directly below the upper toolbar. */
export async function animatedScrollToPara(
  store: AppStore,
  paraId: string,
  duration?: number,
): Promise<{ isAnimated: true }> {
  const distance = getDistanceToPara(paraId)
  if (distance === undefined) throw new Error(`${paraId} is not rendered`)
  return animatedScrollToDelta(store, distance, duration)
}

export const scrollBy = (store: AppStore, delta: number): void => getScrollElement(store).scrollBy(0, delta)

/** Like `animatedScrollToPara`, but without an animation. Does nothing if the paragraph is not rendered. */
export function scrollImmediatelyToPara(store: AppStore, paraId?: string | null): void {
  const distance = paraId ? getDistanceToPara(paraId) : undefined
  if (distance !== undefined) scrollBy(store, distance)
}

/** Sets the flag `isScrolling` of `ContextStore` until `scroll` has finished. */
export async function withScrollingFlag(store: AppStore, scroll: () => unknown): Promise<void> {
  updateIsScrolling(store, true)
  try {
    await scroll()
  } finally {
    updateIsScrolling(store, false)
  }
}
