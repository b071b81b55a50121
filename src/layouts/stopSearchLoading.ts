import type { AppStore } from '@/core/store'

/** Who goes to the search page needs no search loaded in the background any more. */
export async function stopSearchLoading(store: AppStore): Promise<void> {
  const isOver =
    store.getters['ContextStore/isSearchLoadingStopped'] || store.getters['ContextStore/isSearchLoaded']
  if (!isOver) await store.dispatch('ContextStore/stopSearchLoading', true)
}
