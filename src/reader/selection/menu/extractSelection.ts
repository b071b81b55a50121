/*
 * Stores a selected passage in a compilation: one action builds the selection from the locator,
 * and a second adds it if there is a result. Without `indexDB`, neither runs.
 */
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'
import type { MenuSelection } from '@/reader/selection/menu/MenuSelection'

export async function extractSelection({ store, bookId, locator }: MenuSelection): Promise<void> {
  const { indexDB } = await FeatureDetectorService.getDetections()
  if (!indexDB) return store.dispatch('ManagePopupStore/openUsageSuggestionPopup')
  const request = { locator, bookId }
  const selection = await store.dispatch('PublicationStore/buildCompilationSelectionFromLocator', request)
  if (selection) await store.dispatch('CompilationsStore/addSelectionToCompilation', { selection })
}
