import { hasStoreModule, type AppStore } from '@/core/store'

/** From anywhere: before the reader has come there is nothing to silence. */
export async function pauseNarration(store: AppStore): Promise<void> {
  if (hasStoreModule(store, 'PlaybackStore')) await store.dispatch('PlaybackStore/pause')
}
