import type { AppStore } from '@/core/store'

/** Who goes to the search page needs no search loaded in the background any more. */
export async function stopSearchLoading({ getters, dispatch }: AppStore): Promise<void> {
  if (getters['ContextStore/isSearchLoadingStopped'] || getters['ContextStore/isSearchLoaded']) return
  await dispatch('ContextStore/stopSearchLoading', true)
}
