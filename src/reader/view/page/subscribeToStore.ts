import type { Router } from 'vue-router'
import { PopupNames, type PopupName } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { RootStore } from '@/core/readerStore'
import type { ActionPayload, StoreEvent } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { handleHeaderPlayClick } from '@/reader/following/handleHeaderPlayClick'
import { restoreScrubber } from '@/reader/following/restoreScrubber'
import type { SelectionCommands } from '@/reader/selection/useTextSelection'

const POPUP_CLOSE_DELAY = 200

const logger = getLogger('PresentPublication')

const popupsOverText: PopupName[] = [
  PopupNames.READING_SETTINGS_POPUP,
  PopupNames.READING_SETTINGS_BOTTOM_POPUP,
  PopupNames.EXTRAS_POPUP,
  PopupNames.APP_MENU_WRAPPER,
  PopupNames.RECENT_BOOKS_WRAPPER,
]
const popupsThatMoveText: PopupName[] = [
  PopupNames.TYPO_POPUP,
  PopupNames.CREATE_COMPILATION_POPUP,
  PopupNames.SOCIAL_SHARING_POPUP,
  PopupNames.READING_SETTINGS_POPUP,
  PopupNames.READING_SETTINGS_BOTTOM_POPUP,
  PopupNames.EXTRAS_POPUP,
]

interface Follower {
  store: RootStore
  router: Router
  selection: SelectionCommands
}

type ActionStep = (follower: Follower, payload: unknown) => unknown

const leaveSelection = ({ selection }: Follower): void => selection.removeSelectionAndOverlays()

/** The text is set anew: what was marked in it has moved. */
const leaveOldText: ActionStep = (follower) => {
  const { store } = follower
  leaveSelection(follower)
  return store.dispatch('PlaybackStore/rerenderScrubber')
}

const showCategory: ActionStep = ({ store }, payload) => {
  const { category } = payload as ActionPayload<'CategoriesStore/addCategory'>
  return store.dispatch('CategoriesStore/injectCategoryStyle', { category, styleContainer: document.head })
}

async function leaveAnnotation(store: RootStore): Promise<void> {
  await PromiseUtils.wait(POPUP_CLOSE_DELAY)
  if (store.getters['ManagePopupStore/isPopupOpened'](PopupNames.ANNOTATION_INFO_POPUP)) return
  await store.dispatch('AnnotationsStore/setActiveAnnIds', {})
}

/** What the reader view does before an action of somebody else runs. */
const actionSteps: Partial<Record<StoreEvent<'actions'>['type'], ActionStep>> = {
  'ManagePopupStore/openPopup': (follower, payload) => {
    const { name } = payload as ActionPayload<'ManagePopupStore/openPopup'>
    if (popupsOverText.includes(name)) leaveSelection(follower)
  },
  'ManagePopupStore/closePopup': (follower, payload) => {
    const { store } = follower
    const { name, data } = payload as ActionPayload<'ManagePopupStore/closePopup'>
    if (name === PopupNames.ANNOTATION_INFO_POPUP) return leaveAnnotation(store)
    if (data?.skipClosing || !name || !popupsThatMoveText.includes(name)) return undefined
    leaveSelection(follower)
    return store.getters['PlaybackStore/isAudioPlaying'] ? undefined : restoreScrubber(store)
  },
  'ManagePopupStore/updatePopupContext': leaveSelection,
  'ReadingSettingsStore/setFont': leaveOldText,
  'ReadingSettingsStore/setExpandedNotesMode': leaveOldText,
  'ReadingSettingsStore/setExpandedFootnotesMode': leaveOldText,
  'ReadingSettingsStore/decreaseFontSize': leaveOldText,
  'ReadingSettingsStore/increaseFontSize': leaveOldText,
  'ReadingSettingsStore/decreaseLineSpacing': leaveOldText,
  'ReadingSettingsStore/increaseLineSpacing': leaveOldText,
  'ReadingSettingsStore/clearSelection': ({ selection }, delay) =>
    selection.resetSelectionAndHideMenu(delay as ActionPayload<'ReadingSettingsStore/clearSelection'>),
  'CategoriesStore/addCategory': showCategory,
  'CategoriesStore/changeCategory': showCategory,
  'PlaybackStore/playAudioFromMetaBlock': ({ store, router }, payload) =>
    handleHeaderPlayClick(store, router, (payload as { paraId: string }).paraId),
  'PublicationStore/resetSelectionTrigger': ({ selection }) => selection.resetSelection(),
}

const mutationSteps: Partial<Record<StoreEvent<'mutations'>['type'], ActionStep>> = {
  'MediaDetectorStore/setMedia': ({ selection }, payload) => {
    if (!(payload as { isKeyboardMayBeOpen?: boolean }).isKeyboardMayBeOpen)
      void selection.handleMediaChange()
  },
  'ContextStore/setIsProgressbarCompact': leaveSelection,
  'ContextStore/setIsBookSearchShown': leaveSelection,
}

/** Gives back what ends it. Narration commits on every frame: one look-up by name is all that happens then. */
export function subscribeToStore(follower: Follower): () => void {
  const { store } = follower
  const stopActions = store.subscribeAction({
    before: async ({ type, payload }) => {
      try {
        await actionSteps[type]?.(follower, payload)
      } catch (error) {
        logger.error(`Error while following ${type}: ${error}`)
      }
    },
  })
  const stopMutations = store.subscribe(({ type, payload }) => mutationSteps[type]?.(follower, payload))
  return () => {
    stopActions()
    stopMutations()
  }
}
