import { hasStoreModule, type AppStore } from '@/core/store'

/** Does nothing if the reader is not loaded yet, because no narration can be playing then. */
export async function pauseNarration(store: AppStore): Promise<void> {
  if (hasStoreModule(store, 'PlaybackStore')) await store.dispatch('PlaybackStore/pause')
}
