import { FeatureDetectorService } from '@/platform/FeatureDetectorService'
import type { MenuActionContext } from '@/reader/selection/menu/MenuActionContext'

export async function addExcerptToCompilation({ store, bookId, locator }: MenuActionContext): Promise<void> {
  const { indexDB } = await FeatureDetectorService.getDetections()
  if (!indexDB) return store.dispatch('ManagePopupStore/openUsageSuggestionPopup')
  const request = { locator, bookId }
  const selection = await store.dispatch('PublicationStore/buildCompilationSelectionFromLocator', request)
  if (selection) await store.dispatch('CompilationsStore/addSelectionToCompilation', { selection })
}
