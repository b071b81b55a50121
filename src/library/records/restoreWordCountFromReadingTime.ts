import { AppConstants } from '@/core/constants/AppConstants'

/** What a narrator reads in that time, in ms, taken to the nearest minute. */
export const restoreWordCountFromReadingTime = (readingTime = 0): number =>
  AppConstants.DEFAULT_AUDIO_SPEED * Math.round(readingTime / 60_000)
