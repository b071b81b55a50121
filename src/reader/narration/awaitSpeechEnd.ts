import { getLogger } from '@/core/logging/Logger'

interface Speech {
  /** Ms of the sound. */
  start: number
  end: number
  rate: number
  /** In ms: shorter speech is not heard as such. */
  least?: number
  getTime: () => number
  onEnd: () => void
}

const ACCURACY = 10
const MAX_REARMS = 5

const logger = getLogger('AudioPlayer')

/** Speech ends with its last word, not with the file: a timer finds that without asking on every frame. */
export function awaitSpeechEnd({ start, end, rate, least = 0, getTime, onEnd }: Speech): () => void {
  let rearms = 0
  let timer = wait(end - start, least)

  function wait(left: number, shortest = 0): ReturnType<typeof setTimeout> {
    return setTimeout(check, Math.max(left / rate, shortest))
  }

  function check(): void {
    const left = end - getTime()
    if (left > ACCURACY && rearms < MAX_REARMS) {
      rearms += 1
      timer = wait(left)
      return
    }
    if (left > ACCURACY) logger.error(`too many attempt for stop audio accuracy:${ACCURACY} left:${left}`)
    onEnd()
  }

  return () => clearTimeout(timer)
}
