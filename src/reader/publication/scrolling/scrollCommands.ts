import type { AppStore } from '@/core/readerStore'
import { animatedScroll } from '@/reader/publication/scrolling/animatedScroll'
import { readerViewport } from '@/reader/text/readerViewport'

const MS_PER_PIXEL = 5
const MAX_DURATION = 5000

export const updateIsScrolling = (store: AppStore, isScrolling: boolean): void =>
  store.commit('ContextStore/setIsScrolling', isScrolling)

function getScroller(store: AppStore): Element {
  const [scroller] = document.getElementsByClassName(store.getters['PublicationStore/getScrollClassName'])
  if (!scroller) throw new Error('Nothing scrolls in this page')
  return scroller
}

export function stopAnimateScroll(store: AppStore): void {
  const running = store.getters['PublicationStore/getAnimateScroll']
  if (!running) return
  running.stop?.()
  updateIsScrolling(store, false)
  store.commit('PublicationStore/setAnimateScroll', null)
}

export async function animatedScrollToDelta(
  store: AppStore,
  delta: number,
  duration = Math.min(Math.abs(Math.round(delta * MS_PER_PIXEL)), MAX_DURATION),
): Promise<{ isAnimated: true }> {
  store.getters['PublicationStore/getAnimateScroll']?.stop?.()
  const target = getScroller(store).scrollTop + delta
  const selector = store.getters['PublicationStore/getScrollElementSelector']
  const { promise, animateScroll = null } = animatedScroll(selector, target, duration)
  store.commit('PublicationStore/setAnimateScroll', animateScroll)
  return promise
}

/** How far a paragraph stands from the top of the reading column. */
function getDistance(paraId: string): number | undefined {
  const element = document.getElementById(paraId)
  return element ? element.getBoundingClientRect().top - readerViewport.getTop() : undefined
}

export async function animatedScrollToPara(
  store: AppStore,
  paraId: string,
  duration?: number,
): Promise<{ isAnimated: true }> {
  const distance = getDistance(paraId)
  if (distance === undefined) throw new Error(`${paraId} is not drawn`)
  return animatedScrollToDelta(store, distance, duration)
}

export const scrollBy = (store: AppStore, delta: number): void => getScroller(store).scrollBy(0, delta)

export function scrollImmediatelyToPara(store: AppStore, paraId?: string | null): void {
  const distance = paraId ? getDistance(paraId) : undefined
  if (distance !== undefined) scrollBy(store, distance)
}

/** Keeps the flag up for as long as our own scroll runs. */
export async function withScrollingFlag(store: AppStore, scroll: () => unknown): Promise<void> {
  updateIsScrolling(store, true)
  try {
    await scroll()
  } finally {
    updateIsScrolling(store, false)
  }
}
