import { loadPopup } from '@/controls/popups/popupRegistry'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import type { AppStore } from '@/core/readerStore'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'
import { ReaderMenuParamsFactory } from '@/reader/parts/ReaderMenuParamsFactory'
import type { MenuState } from '@/reader/selection/menu/MenuState'
import type { MenuActionContext } from '@/reader/selection/menu/MenuActionContext'

/** Opens the editor for an annotation. If this is null, the editor creates a new one for the selected text. */
export async function openNoteEditor(
  { store }: { store: AppStore },
  annotation: MenuState['annotation'],
): Promise<void> {
  await store.dispatch('PlaybackStore/pause')
  const { indexDB } = await FeatureDetectorService.getDetections()
  if (!indexDB) return store.dispatch('ManagePopupStore/openUsageSuggestionPopup')
  await store.dispatch('ManagePopupStore/openPopup', {
    name: PopupNames.CREATE_ANNOTATION_POPUP,
    popupContext: { annotation, menuPosition: ReaderMenuParamsFactory.createMenuPosition() },
  })
}

/** Loads the editor, which is large, so that it opens quickly. If this fails, `openNoteEditor` tries again. */
export async function preloadNoteEditor({ store }: MenuActionContext): Promise<void> {
  if (store.getters['UserStore/isGuestUser']) return
  await loadPopup(PopupNames.CREATE_ANNOTATION_POPUP).catch(() => undefined)
}
