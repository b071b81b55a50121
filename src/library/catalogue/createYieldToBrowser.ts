import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** In ms: about a frame. */
const LONGEST_WORK = 16

/** For the steps of long work: when they have kept the screen waiting, the next one comes after it. */
export function createYieldToBrowser(): () => Promise<void> {
  let since = performance.now()
  return async () => {
    if (performance.now() - since < LONGEST_WORK) return
    await PromiseUtils.wait(0)
    since = performance.now()
  }
}
