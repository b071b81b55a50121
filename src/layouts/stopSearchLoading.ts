import type { AppStore } from '@/core/store'

/**
 * Call this before opening the search page. If the code of the search is not loaded yet, sets the flag
 * `isSearchLoadingStopped`. No other code uses this flag.
 */
export async function stopSearchLoading(store: AppStore): Promise<void> {
  const isDone =
    store.getters['ContextStore/isSearchLoadingStopped'] || store.getters['ContextStore/isSearchLoaded']
  if (!isDone) await store.dispatch('ContextStore/stopSearchLoading', true)
}
