import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { addRandomPart } from '@/data/addRandomPart'

/** In ms. The first pause takes this time. Each further pause is longer by the same time, up to `MAX_PAUSE`. */
const PAUSE_STEP = 10_000
const MAX_PAUSE = 60_000
const MAX_RANDOM_SHARE = 0.2

/** Waits longer each time, until `reset` is called. */
export class GrowingPause {
  private duration = 0

  wait(): Promise<void> {
    this.duration = Math.min(this.duration + PAUSE_STEP, MAX_PAUSE)
    return PromiseUtils.wait(addRandomPart(this.duration, MAX_RANDOM_SHARE))
  }

  reset(): void {
    this.duration = 0
  }
}
