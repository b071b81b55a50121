import type { AppStore } from '@/core/readerStore'

/** Notes a wish of the reader's; whoever has to wait before the voice starts asks then whether it is still the newest. */
export function beginRequest(store: AppStore): () => boolean {
  store.commit('PlaybackStore/beginRequest')
  const request = store.getters['PlaybackStore/getRequest']
  return () => store.getters['PlaybackStore/getRequest'] === request
}
