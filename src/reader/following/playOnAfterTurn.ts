import type { AppStore } from '@/core/readerStore'
import { beginRequest } from '@/reader/narration/beginRequest'

/** In ms: a phone turns its page some time after the hand has turned it. */
const TURN_DELAY = 1000

/** Whoever turns his phone holds it by the text. When he lets go just before the page turns, that was no tap. */
export function playOnAfterTurn(store: AppStore): void {
  const isNewest = beginRequest(store)
  const playOn = (): void => {
    if (isNewest()) void store.dispatch('PlaybackStore/continue')
  }
  window.addEventListener('orientationchange', playOn, {
    once: true,
    signal: AbortSignal.timeout(TURN_DELAY),
  })
}
