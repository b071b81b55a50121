import { getLogger } from '@/core/logging/Logger'

interface Following {
  /** Ms; the sound never seems to be before it. */
  start: number
  /** Some players report wild times after a seek. */
  isDoubtful: boolean
  getTime: () => number
  onTime: (time: number) => void
}

const MAX_JUMP = 1000

const logger = getLogger('AudioPlayer')

/** Tells the time of a sound on every frame; gives what ends it. */
export function followSound({ start, isDoubtful, getTime, onTime }: Following): () => void {
  let last = start
  let frame = requestAnimationFrame(follow)

  function follow(): void {
    const time = getTime()
    if (!isDoubtful || (time >= start && time - last < MAX_JUMP)) {
      last = time
      onTime(Math.max(time, start))
    } else {
      const limits = `range:${MAX_JUMP} initial time:${start} current time:${time}`
      logger.warn(`Get element current time out of expected range. delta:${time - last} ${limits}`)
    }
    frame = requestAnimationFrame(follow)
  }

  return () => cancelAnimationFrame(frame)
}
