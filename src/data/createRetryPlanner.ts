import { GrowingPause } from '@/data/GrowingPause'

/** In ms. If no request fails for this time after a round, the next pause is short again. */
const RECOVERY_TIME = 60_000

/**
 * Returns a function that calls `startRound` after a pause. Further calls during the pause change nothing. While requests
 * fail in each round, the pauses grow.
 */
export function createRetryPlanner(startRound: () => Promise<void>): () => Promise<void> {
  const pause = new GrowingPause()
  let isPlanned = false
  let recoveryTimer: ReturnType<typeof setTimeout> | undefined
  return async () => {
    if (isPlanned) return
    isPlanned = true
    clearTimeout(recoveryTimer)
    await pause.wait()
    isPlanned = false
    recoveryTimer = setTimeout(() => pause.reset(), RECOVERY_TIME)
    await startRound()
  }
}
