import type { AppStore } from '@/core/readerStore'

/** The passage that a link or a search has marked is marked no longer. */
export async function clearOpenHighlight(store: AppStore): Promise<void> {
  const highlight = store.getters['OpenParameterStore/getTextHighlight']
  if (highlight && !highlight.isEmpty) await store.dispatch('OpenParameterStore/clearHighlight')
}
