import { AppConstants } from '@/core/constants/AppConstants'

/** Estimates how many words a publication has. `readingTime` is in ms, `DEFAULT_AUDIO_SPEED` in words per minute. */
export const restoreWordCountFromReadingTime = (readingTime = 0): number =>
  AppConstants.DEFAULT_AUDIO_SPEED * Math.round(readingTime / 60_000)
