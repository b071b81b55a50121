import { PromiseUtils } from '@/core/utilities/PromiseUtils'

/** In ms. The first pause takes this time. Each further pause is longer by the same time, up to `MAX_PAUSE`. */
const PAUSE_STEP = 10_000
const MAX_PAUSE = 60_000
/**
 * Each pause is longer by a random part, up to this share of its length. A failure of the server reaches all devices at
 * the same moment. Without this, they would also send their next requests at the same moments.
 */
const MAX_RANDOM_SHARE = 0.2

/** Waits longer each time, until `reset` is called. */
export class GrowingPause {
  private duration = 0

  wait(): Promise<void> {
    this.duration = Math.min(this.duration + PAUSE_STEP, MAX_PAUSE)
    return PromiseUtils.wait(this.duration * (1 + Math.random() * MAX_RANDOM_SHARE))
  }

  reset(): void {
    this.duration = 0
  }
}
