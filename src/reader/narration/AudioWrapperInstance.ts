import { Utils } from '@/core/utilities/Utils'
import type AudioWrapper from '@/reader/narration/AudioWrapper.vue'

/** The component around an `<audio>` element. Its own methods use seconds, the functions in this file use ms. */
export type AudioWrapperInstance = InstanceType<typeof AudioWrapper>

/** In ms. `seekToMs` stays this far from the end of the file, where `play()` would start from the beginning again. */
const END_MARGIN = 10

export const getTimeMs = (audio: AudioWrapperInstance): number => audio.getCurrentTime() * 1000

/** Sets the playback position to `time`, or to the end if the file is shorter. Returns the new position in ms. */
export async function seekToMs(audio: AudioWrapperInstance, time: number): Promise<number> {
  const knownDuration = audio.getDuration()
  const duration = 1000 * (Number.isNaN(knownDuration) ? await Utils.waitDuration(audio) : knownDuration)
  const target = Number.isNaN(duration) ? time : Math.min(time, duration - END_MARGIN)
  if (Math.abs(getTimeMs(audio) - target) >= 1) await audio.setCurrentTime(target / 1000)
  return target
}
