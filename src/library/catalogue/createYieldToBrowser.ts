import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** In ms: about one frame. */
const MAX_WORK_TIME = 16

/**
 * Returns a function that a long calculation calls after each step. If the last pause was longer ago than a frame, the
 * function lets the browser render and handle events.
 */
export function createYieldToBrowser(): () => Promise<void> {
  let startTime = performance.now()
  return async () => {
    if (performance.now() - startTime < MAX_WORK_TIME) return
    await PromiseUtils.wait(0)
    startTime = performance.now()
  }
}
