import { getLogger } from '@/core/logging/Logger'

interface FollowedAudio {
  /** Where playback starts, in ms. If the audio returns an earlier time, `start` is reported instead. */
  start: number
  /** Whether implausible times are not reported. Needed on iOS, where the audio can return wrong times after a seek. */
  skipImplausibleTimes: boolean
  /** Returns the current time of the audio, in ms. */
  getTime: () => number
  onTime: (time: number) => void
}

/** In ms. A time is implausible if it is later than the previous one by this much, or if it is before `start`. */
const MAX_JUMP = 1000

const logger = getLogger('AudioPlayer')

/** Calls `onTime` with the time of the audio on every animation frame. Returns a function that stops this. */
export function followAudioTime({ start, skipImplausibleTimes, getTime, onTime }: FollowedAudio): () => void {
  let lastTime = start
  let frame = requestAnimationFrame(reportTime)

  function reportTime(): void {
    const time = getTime()
    const isPlausible = time >= start && time - lastTime < MAX_JUMP
    if (isPlausible || !skipImplausibleTimes) {
      lastTime = time
      onTime(Math.max(time, start))
    } else {
      const limits = `range:${MAX_JUMP} initial time:${start} current time:${time}`
      logger.warn(`Get element current time out of expected range. delta:${time - lastTime} ${limits}`)
    }
    frame = requestAnimationFrame(reportTime)
  }

  return () => cancelAnimationFrame(frame)
}
