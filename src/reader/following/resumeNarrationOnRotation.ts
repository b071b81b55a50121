import type { AppStore } from '@/core/readerStore'

/** In ms. "orientationchange" fires some time after the phone was rotated. */
const ROTATION_DELAY = 1000

/**
 * Call this after a tap on the text has paused the narration. If the phone is rotated immediately afterwards, the user
 * has only touched the text by accident, so the narration resumes. If the touch has selected words, they are then no
 * longer selected.
 */
export function resumeNarrationOnRotation(store: AppStore): void {
  const resume = (): void => {
    if (store.getters['PlaybackStore/isAudioPaused']) void store.dispatch('PlaybackStore/continue')
  }
  window.addEventListener('orientationchange', resume, {
    once: true,
    signal: AbortSignal.timeout(ROTATION_DELAY),
  })
}
