import type { AppStore } from '@/core/store'

/** Sets the flag `isSearchLoadingStopped`, unless the search is loaded. Call this before opening the search page. */
export async function stopSearchLoading(store: AppStore): Promise<void> {
  const isDone =
    store.getters['ContextStore/isSearchLoadingStopped'] || store.getters['ContextStore/isSearchLoaded']
  if (!isDone) await store.dispatch('ContextStore/stopSearchLoading', true)
}
