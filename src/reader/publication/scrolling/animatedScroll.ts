import type { AnimatedScrollHandle } from '@/reader/publication/facade/PublicationState'

const STEP = 20
/** What a reader does to scroll by hand. */
const OWN_SCROLLS = ['wheel', 'touchmove']

const ease = (progress: number): number => (progress < 0.5 ? 2 * progress ** 2 : 1 - 2 * (1 - progress) ** 2)

export interface AnimatedScrollResult {
  /** Settles when the scroll has ended or was stopped. */
  promise: Promise<{ isAnimated: true }>
  animateScroll?: AnimatedScrollHandle
}

const isMotionUnwanted = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches

/**
 * Scrolls an element to a position within the duration in ms, slowly at both ends. It gives way to the reader's own
 * scrolling, unless it is the hand on the text that asks for it.
 */
export function animatedScroll(
  selector: string,
  target: number,
  wantedDuration: number,
  { stopsOnUserScroll = true } = {},
): AnimatedScrollResult {
  const element = document.querySelector(selector)
  const duration = isMotionUnwanted() ? 0 : wantedDuration
  if (!element) return { promise: Promise.reject(new Error(`Nothing to scroll at ${selector}`)) }
  const distance = target - element.scrollTop
  let start = element.scrollTop
  let shown = start
  const began = performance.now()
  let elapsed = 0
  let isStopped = false
  const stop = (): void => {
    isStopped = true
  }

  function move(scroller: Element): void {
    const shift = scroller.scrollTop - shown
    // Paragraphs came or went above, and the browser has kept the text in place.
    if (Math.abs(shift) > 1) start += shift
    scroller.scrollTop = start + distance * (elapsed < duration ? ease(elapsed / duration) : 1)
    shown = scroller.scrollTop
  }

  if (stopsOnUserScroll) OWN_SCROLLS.forEach((name) => window.addEventListener(name, stop, { passive: true }))
  const promise = new Promise<{ isAnimated: true }>((resolve) => {
    const step = (): void => {
      // By the clock: on a busy device, where steps take longer, the text would fall behind the voice.
      elapsed = performance.now() - began + STEP
      if (!isStopped) move(element)
      if (!isStopped && elapsed < duration) {
        setTimeout(step, STEP)
        return
      }
      OWN_SCROLLS.forEach((name) => window.removeEventListener(name, stop))
      resolve({ isAnimated: true })
    }
    step()
  })
  return { promise, animateScroll: { stop } }
}
