import { AppConstants } from '@/core/constants/AppConstants'

/** Estimates the number of words from the reading time in ms, which is rounded to minutes. */
export const restoreWordCountFromReadingTime = (readingTime = 0): number =>
  AppConstants.DEFAULT_AUDIO_SPEED * Math.round(readingTime / 60_000)
