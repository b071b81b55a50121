import { getLogger } from '@/core/logging/Logger'

interface Speech {
  /** Where playback starts, in ms of the audio file. */
  start: number
  /** Where the last word ends, in ms of the audio file. */
  end: number
  /** Playback rate; 1 is the normal speed. */
  rate: number
  /** In ms. `onEnd` is called after this time at the earliest. */
  minDuration?: number
  /** Returns the current time of the audio, in ms. */
  getTime: () => number
  onEnd: () => void
}

/** In ms. The last word counts as spoken when no more than this is left of it. */
const TOLERANCE = 10
const MAX_ATTEMPTS = 6

const logger = getLogger('AudioPlayer')

/**
 * Calls `onEnd` when the last word has been spoken, which is before the end of the audio file. Returns a function that
 * cancels this. It uses a timer, because a check on every animation frame would need more computing time.
 */
export function scheduleSpeechEnd({ start, end, rate, minDuration = 0, getTime, onEnd }: Speech): () => void {
  let attempts = 1
  let timer = startTimer(end - start, minDuration)

  function startTimer(remaining: number, minDelay = 0): ReturnType<typeof setTimeout> {
    return setTimeout(endOrRetry, Math.max(remaining / rate, minDelay))
  }

  /** Calls `onEnd`. But if the audio is late, for example because it started slowly, starts the timer again. */
  function endOrRetry(): void {
    const remaining = end - getTime()
    if (remaining > TOLERANCE && attempts < MAX_ATTEMPTS) {
      attempts += 1
      timer = startTimer(remaining)
      return
    }
    if (remaining > TOLERANCE)
      logger.error(`too many attempt for stop audio accuracy:${TOLERANCE} left:${remaining}`)
    onEnd()
  }

  return () => clearTimeout(timer)
}
