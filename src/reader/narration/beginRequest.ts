import type { AppStore } from '@/core/store'

/** Notes a wish of the reader's; whoever has to wait before the voice starts asks then whether it is still the newest. */
export function beginRequest({ getters, commit }: AppStore): () => boolean {
  commit('PlaybackStore/beginRequest')
  const request = getters['PlaybackStore/getRequest']
  return () => getters['PlaybackStore/getRequest'] === request
}
