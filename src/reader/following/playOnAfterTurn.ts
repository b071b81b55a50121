import type { AppStore } from '@/core/readerStore'

/** In ms: a phone turns its page some time after the hand has turned it. */
const TURN_DELAY = 1000

/**
 * Whoever turns his phone holds it by the text. When he lets go just before the page turns, that was no tap, and no
 * selection of a word either, which goes when the voice does.
 */
export function playOnAfterTurn(store: AppStore): void {
  const playOn = (): void => {
    if (store.getters['PlaybackStore/isAudioPaused']) void store.dispatch('PlaybackStore/continue')
  }
  window.addEventListener('orientationchange', playOn, {
    once: true,
    signal: AbortSignal.timeout(TURN_DELAY),
  })
}
