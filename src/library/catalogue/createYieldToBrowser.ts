import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** In ms: about one frame. */
const MAX_WORK_TIME = 16

/**
 * Returns a function to call between the steps of long work. If the steps have taken longer than a frame, it lets the
 * browser render and handle events before the next one.
 */
export function createYieldToBrowser(): () => Promise<void> {
  let startTime = performance.now()
  return async () => {
    if (performance.now() - startTime < MAX_WORK_TIME) return
    await PromiseUtils.wait(0)
    startTime = performance.now()
  }
}
