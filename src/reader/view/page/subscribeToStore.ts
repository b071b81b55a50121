import type { Router } from 'vue-router'
import { PopupNames, type PopupName } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { RootStore } from '@/core/readerStore'
import type { ActionPayload, StoreEvent } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { handleHeaderPlayClick } from '@/reader/following/handleHeaderPlayClick'
import { restoreScrubber } from '@/reader/following/restoreScrubber'
import type { SelectionCommands } from '@/reader/selection/useTextSelection'

/** In ms. Within this time, the popup with the annotations can open again. */
const REOPEN_TIME = 200

const logger = getLogger('PresentPublication')

/** When one of these popups opens, the selection in the text is removed. */
const popupsRemovingSelectionOnOpen: PopupName[] = [
  PopupNames.READING_SETTINGS_POPUP,
  PopupNames.READING_SETTINGS_BOTTOM_POPUP,
  PopupNames.EXTRAS_POPUP,
  PopupNames.APP_MENU_WRAPPER,
  PopupNames.RECENT_BOOKS_WRAPPER,
]
/** When one of these popups closes, the selection in the text is removed. */
const popupsRemovingSelectionOnClose: PopupName[] = [
  PopupNames.TYPO_POPUP,
  PopupNames.CREATE_COMPILATION_POPUP,
  PopupNames.SOCIAL_SHARING_POPUP,
  PopupNames.READING_SETTINGS_POPUP,
  PopupNames.READING_SETTINGS_BOTTOM_POPUP,
  PopupNames.EXTRAS_POPUP,
]

interface ReaderContext {
  store: RootStore
  router: Router
  selection: SelectionCommands
}

type Reaction = (reader: ReaderContext, payload: unknown) => unknown

const removeSelection = ({ selection }: ReaderContext): void => selection.removeSelectionAndOverlays()

/** A new layout moves the words, so the selection is removed and the scrubber is rendered again. */
const handleLayoutChange: Reaction = (reader) => {
  const { store } = reader
  removeSelection(reader)
  return store.dispatch('PlaybackStore/rerenderScrubber')
}

const injectCategoryStyle: Reaction = ({ store }, payload) => {
  const { category } = payload as ActionPayload<'CategoriesStore/addCategory'>
  return store.dispatch('CategoriesStore/injectCategoryStyle', { category, styleContainer: document.head })
}

/** After a click on another annotation, the popup closes and opens again. That annotation must then stay active. */
async function deactivateAnnotation(store: RootStore): Promise<void> {
  await PromiseUtils.wait(REOPEN_TIME)
  if (store.getters['ManagePopupStore/isPopupOpened'](PopupNames.ANNOTATION_INFO_POPUP)) return
  await store.dispatch('AnnotationsStore/setActiveAnnIds', {})
}

/** What the reader does before a store action runs. */
const actionReactions: Partial<Record<StoreEvent<'actions'>['type'], Reaction>> = {
  'ManagePopupStore/openPopup': (reader, payload) => {
    const { name } = payload as ActionPayload<'ManagePopupStore/openPopup'>
    if (popupsRemovingSelectionOnOpen.includes(name)) removeSelection(reader)
  },
  'ManagePopupStore/closePopup': (reader, payload) => {
    const { store } = reader
    const { name, data } = payload as ActionPayload<'ManagePopupStore/closePopup'>
    if (name === PopupNames.ANNOTATION_INFO_POPUP) return deactivateAnnotation(store)
    // With `skipClosing`, the popup closes without any effect on the reader. For example, the selection stays.
    if (data?.skipClosing) return undefined
    if (!name || !popupsRemovingSelectionOnClose.includes(name)) return undefined
    removeSelection(reader)
    return store.getters['PlaybackStore/isAudioPlaying'] ? undefined : restoreScrubber(store)
  },
  // Dispatched when the user opens another tab of the side panel.
  'ManagePopupStore/updatePopupContext': removeSelection,
  'ReadingSettingsStore/setFont': handleLayoutChange,
  'ReadingSettingsStore/setExpandedNotesMode': handleLayoutChange,
  'ReadingSettingsStore/setExpandedFootnotesMode': handleLayoutChange,
  'ReadingSettingsStore/decreaseFontSize': handleLayoutChange,
  'ReadingSettingsStore/increaseFontSize': handleLayoutChange,
  'ReadingSettingsStore/decreaseLineSpacing': handleLayoutChange,
  'ReadingSettingsStore/increaseLineSpacing': handleLayoutChange,
  'ReadingSettingsStore/clearSelection': ({ selection }, delay) =>
    selection.removeFinishedSelectionAndMenu(delay as ActionPayload<'ReadingSettingsStore/clearSelection'>),
  'CategoriesStore/addCategory': injectCategoryStyle,
  'CategoriesStore/changeCategory': injectCategoryStyle,
  'PlaybackStore/playAudioFromMetaBlock': ({ store, router }, payload) =>
    handleHeaderPlayClick(store, router, (payload as { paraId: string }).paraId),
  'PublicationStore/resetSelectionTrigger': ({ selection }) => selection.removeFinishedSelection(),
}

/** What the reader does after a store mutation. */
const mutationReactions: Partial<Record<StoreEvent<'mutations'>['type'], Reaction>> = {
  'MediaDetectorStore/setMedia': ({ selection }, payload) => {
    if (!(payload as { isKeyboardMayBeOpen?: boolean }).isKeyboardMayBeOpen)
      void selection.handleMediaChange()
  },
  'ContextStore/setIsProgressbarCompact': removeSelection,
  'ContextStore/setIsBookSearchShown': removeSelection,
}

/**
 * Makes the reader react to actions and mutations of the store. Returns a function that ends this. While the narration
 * plays, there is a mutation on every animation frame. So the listener must do no more than look up its reaction.
 */
export function subscribeToStore(reader: ReaderContext): () => void {
  const { store } = reader
  const stopActions = store.subscribeAction({
    before: async ({ type, payload }) => {
      try {
        await actionReactions[type]?.(reader, payload)
      } catch (error) {
        logger.error(`The reader could not react to ${type}: ${error}`)
      }
    },
  })
  const stopMutations = store.subscribe(({ type, payload }) => mutationReactions[type]?.(reader, payload))
  return () => {
    stopActions()
    stopMutations()
  }
}
