import type { AnimatedScrollHandle } from '@/reader/publication/facade/PublicationState'

/** The time between two steps, in ms. */
const STEP_DURATION = 20
const USER_SCROLL_EVENTS = ['wheel', 'touchmove']

const easeInOut = (progress: number): number =>
  progress < 0.5 ? 2 * progress ** 2 : 1 - 2 * (1 - progress) ** 2

export interface AnimatedScrollResult {
  /** Settles when the scroll has ended or was stopped. In both cases, `isAnimated` is true. */
  promise: Promise<{ isAnimated: true }>
  /** Despite its name, only stops the scroll. Undefined if there is no element to scroll. */
  animateScroll?: AnimatedScrollHandle
}

const prefersReducedMotion = (): boolean => matchMedia('(prefers-reduced-motion: reduce)').matches

/**
 * Scrolls an element to a position within the duration in ms, more slowly at the start and at the end. Stops when the
 * user scrolls. If the scroll itself is caused by dragging, `stopsOnUserScroll` must be false.
 */
export function animatedScroll(
  selector: string,
  target: number,
  wantedDuration: number,
  { stopsOnUserScroll = true } = {},
): AnimatedScrollResult {
  const element = document.querySelector(selector)
  if (!element) return { promise: Promise.reject(new Error(`No element to scroll: ${selector}`)) }
  const duration = prefersReducedMotion() ? 0 : wantedDuration
  const distance = target - element.scrollTop
  const startTime = performance.now()
  let startTop = element.scrollTop
  let lastTop = startTop
  let isStopped = false
  const stop = (): void => {
    isStopped = true
  }

  const scrollOneStep = (elapsed: number): void => {
    const shift = element.scrollTop - lastTop
    // If paragraphs are added or removed above the visible text, the browser changes the scroll position to keep this
    // text in place. The animation must continue from the new position.
    if (Math.abs(shift) > 1) startTop += shift
    element.scrollTop = startTop + distance * (elapsed < duration ? easeInOut(elapsed / duration) : 1)
    lastTop = element.scrollTop
  }

  if (stopsOnUserScroll) {
    USER_SCROLL_EVENTS.forEach((name) => window.addEventListener(name, stop, { passive: true }))
  }
  const promise = new Promise<{ isAnimated: true }>((resolve) => {
    const step = (): void => {
      // Each step scrolls to where the text must be when the step ends. The time is measured, because steps take longer
      // on a busy device. If they were counted instead, the text would fall behind the narration.
      const elapsed = performance.now() - startTime + STEP_DURATION
      if (!isStopped) scrollOneStep(elapsed)
      if (!isStopped && elapsed < duration) {
        setTimeout(step, STEP_DURATION)
        return
      }
      USER_SCROLL_EVENTS.forEach((name) => window.removeEventListener(name, stop))
      resolve({ isAnimated: true })
    }
    step()
  })
  return { promise, animateScroll: { stop } }
}
