import type { Router } from 'vue-router'
import { PopupNames, type PopupName } from '@/core/constants/navigation/PopupNames'
import { getLogger } from '@/core/logging/Logger'
import type { ActionPayload, RunningStore, StoreEvent } from '@/core/store'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { selectionSteps } from '@/reader/selection/selectionSteps'
import { playFromHeader } from '@/reader/view/following/playFromHeader'
import { restoreScrubber } from '@/reader/view/following/restoreScrubber'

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

type ActionStep = (store: RunningStore, router: Router, payload: unknown) => unknown

const leaveSelection = (): void => selectionSteps.removeSelectionAndOverlays()

/** The text is set anew: what was marked in it has moved. */
const leaveOldText: ActionStep = (store) => {
  leaveSelection()
  return store.dispatch('PlaybackStore/rerenderScrubber')
}

const showCategory: ActionStep = (store, _router, payload) => {
  const { category } = payload as ActionPayload<'CategoriesStore/addCategory'>
  return store.dispatch('CategoriesStore/injectCategoryStyle', { category, styleContainer: document.head })
}

async function leaveAnnotation(store: RunningStore): Promise<void> {
  await PromiseUtils.wait(POPUP_CLOSE_DELAY)
  if (store.getters['ManagePopupStore/isPopupOpened'](PopupNames.ANNOTATION_INFO_POPUP)) return
  await store.dispatch('AnnotationsStore/setActiveAnnIds', {})
}

/** What the reader view does before an action of somebody else runs. */
const actionSteps: Partial<Record<StoreEvent<'actions'>['type'], ActionStep>> = {
  'ManagePopupStore/openPopup': (_store, _router, payload) => {
    const { name } = payload as ActionPayload<'ManagePopupStore/openPopup'>
    if (popupsOverText.includes(name)) leaveSelection()
  },
  'ManagePopupStore/closePopup': (store, _router, payload) => {
    const { name, data } = payload as { name?: PopupName; data?: { skipClosing?: boolean } }
    if (name === PopupNames.ANNOTATION_INFO_POPUP) return leaveAnnotation(store)
    if (data?.skipClosing || !name || !popupsThatMoveText.includes(name)) return undefined
    leaveSelection()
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
  'ReadingSettingsStore/clearSelection': (_store, _router, delay) =>
    selectionSteps.resetSelectionAndHideMenu(delay as number | undefined),
  'CategoriesStore/addCategory': showCategory,
  'CategoriesStore/changeCategory': showCategory,
  'PlaybackStore/playAudioFromMetaBlock': (store, router, payload) =>
    playFromHeader(store, router, (payload as { paraId: string }).paraId),
  'PublicationStore/resetSelectionTrigger': () => selectionSteps.resetSelection(),
}

const mutationSteps: Partial<Record<StoreEvent<'mutations'>['type'], (payload: unknown) => void>> = {
  'MediaDetectorStore/setMedia': (payload) => {
    if (!(payload as { isKeyboardMayBeOpen?: boolean }).isKeyboardMayBeOpen) leaveSelection()
  },
  'ContextStore/setIsProgressbarCompact': leaveSelection,
  'ContextStore/setIsBookSearchShown': leaveSelection,
}

/** Gives back what ends it. Narration commits on every frame: one look-up by name is all that happens then. */
export function followStore(store: RunningStore, router: Router): () => void {
  const stopActions = store.subscribeAction({
    before: async ({ type, payload }) => {
      try {
        await actionSteps[type]?.(store, router, payload)
      } catch (error) {
        logger.error(`Error while following ${type}: ${error}`)
      }
    },
  })
  const stopMutations = store.subscribe(({ type, payload }) => mutationSteps[type]?.(payload))
  return () => {
    stopActions()
    stopMutations()
  }
}
