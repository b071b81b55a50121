import { Utils } from '@/core/utilities/Utils'
import type AudioWrapper from '@/reader/narration/AudioWrapper.vue'

export type Sound = InstanceType<typeof AudioWrapper>

/** The end of a file is no place to start from. */
const FILE_END = 10

export const getTime = (sound: Sound): number => sound.getCurrentTime() * 1000

/** Gives the place from which the sound will play. */
export async function seek(sound: Sound, start: number): Promise<number> {
  const known = sound.getDuration()
  const duration = 1000 * (Number.isNaN(known) ? await Utils.waitDuration(sound) : known)
  const place = Number.isNaN(duration) ? start : Math.min(start, duration - FILE_END)
  if (Math.abs(getTime(sound) - place) >= 1) await sound.setCurrentTime(place / 1000)
  return place
}
