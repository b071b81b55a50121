import type { AppStore } from '@/core/readerStore'

/**
 * Registers a request to play or pause. Returns the function `isNewest`, which returns false as soon as there is a
 * newer request. Code that waits for something before it plays must call `isNewest` after the wait, and stop if it
 * returns false.
 */
export function beginPlaybackRequest(store: AppStore): () => boolean {
  store.commit('PlaybackStore/beginRequest')
  const request = store.getters['PlaybackStore/getRequest']
  return () => store.getters['PlaybackStore/getRequest'] === request
}
