import type { AnimatedScroll } from '@/reader/publication/facade/PublicationState'

const STEP = 20

const getPosition = (from: number, to: number, progress: number): number => {
  if (progress >= 1) return to
  const eased = progress < 0.5 ? 2 * progress ** 2 : 1 - 2 * (1 - progress) ** 2
  return from + (to - from) * eased
}

export interface AnimatedScrolling {
  /** Settles when the scroll has ended or was stopped. */
  promise: Promise<{ isAnimated: true }>
  animateScroll?: AnimatedScroll
}

/** Scrolls an element to a position within the duration in ms, slowly at both ends. */
export function animatedScroll(selector: string, target: number, duration: number): AnimatedScrolling {
  const element = document.querySelector(selector)
  if (!element) return { promise: Promise.reject(new Error(`Nothing to scroll at ${selector}`)) }
  const start = element.scrollTop
  let elapsed = 0
  let isStopped = false
  const promise = new Promise<{ isAnimated: true }>((resolve) => {
    const step = (): void => {
      elapsed += STEP
      if (!isStopped) element.scrollTop = getPosition(start, target, elapsed / duration)
      if (isStopped || elapsed >= duration) resolve({ isAnimated: true })
      else setTimeout(step, STEP)
    }
    step()
  })
  return { promise, animateScroll: { stop: () => (isStopped = true) } }
}
