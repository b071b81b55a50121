import type { AppStore } from '@/core/readerStore'

/** Removes the highlight of search hits, or of the passage that a shared link has opened. */
export async function clearTextHighlight(store: AppStore): Promise<void> {
  const highlight = store.getters['OpenParameterStore/getTextHighlight']
  if (highlight && !highlight.isEmpty) await store.dispatch('OpenParameterStore/clearHighlight')
}
