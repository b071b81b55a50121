import { nextTick, onBeforeUnmount, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { type PopupName, PopupNames } from '@/core/constants/navigation/PopupNames'
import { useAppStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { restoreScrubber } from '@/reader/following/restoreScrubber'
import type { ContextMenuEvent } from '@/reader/selection/menu/ContextMenuEvent'
import { createMenuOpenContext, type MenuOpenContext } from '@/reader/selection/menu/MenuOpenContext'
import { isWindowShort } from '@/reader/selection/menu/isWindowShort'
import type { SelectionEvent } from '@/reader/selection/SelectionEvent'
import { type SelectionTask, SelectionTasks } from '@/reader/selection/selectionTypes'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

const HIDE_DELAY = 150
/** A new layout closes the menu, whose farewell then means nothing. */
const MEDIA_CHANGE = 200

/** What other parts of the reader view ask of the selection. */
export interface SelectionCommands {
  start(): void
  resetSelection(): void
  resetSelectionAndHideMenu(delay?: number): void
  removeSelectionAndOverlays(): void
  handleMediaChange(): Promise<void>
}

interface OpenedMenu {
  menuOpenContext: MenuOpenContext
  locator: InTextRangeLocator
}

/** Follows a selection from its start to its end, and what hangs on it: the menu and the dictionary. */
export function useTextSelection(reportError: (type: string, data: unknown) => void) {
  const store = useAppStore()
  const { getters } = store
  const route = useRoute()
  const selectionTask = ref<SelectionTask>()
  const menu = shallowRef<OpenedMenu>()
  let isMediaChanging = false
  let hiding: ReturnType<typeof setTimeout> | undefined

  const isOpen = (name: PopupName): boolean => getters['ManagePopupStore/isPopupOpened'](name)

  function isDictionaryAutomatic(): boolean {
    const settings = getters['ReadingSettingsStore/getReadingSettingsView']
    const { googleTranslate, dictionaryMode, wikiMode, dictionaryAutoOpen } = settings
    return Boolean(dictionaryAutoOpen && (googleTranslate || dictionaryMode || wikiMode))
  }

  /** What was asked for in the menu outlives it. */
  function isOpenByItself(): boolean {
    const context = getters['ManagePopupStore/getPopupContext'](PopupNames.DICTIONARY_POPUP)
    return isDictionaryAutomatic() && !(context && 'activeTabId' in context)
  }

  function closeDictionary(isAutomatic?: boolean): void {
    if (!isOpen(PopupNames.DICTIONARY_POPUP)) return
    if (isAutomatic !== undefined && isOpenByItself() !== isAutomatic) return
    const closing = { name: PopupNames.DICTIONARY_POPUP, data: { skipClosing: true } }
    void store.dispatch('ManagePopupStore/closePopup', closing)
  }

  /** A look-up that could say nothing, or leaves no room to read, only stands in the way. */
  function canDictionaryOpen(): boolean {
    return (
      isDictionaryAutomatic() &&
      !isWindowShort() &&
      !menu.value?.menuOpenContext.isMultipleParaSelected &&
      getters['WikiStore/answeringTabIds'].length > 0
    )
  }

  async function removeSelection(): Promise<void> {
    selectionTask.value = SelectionTasks.RESET_SELECTION
    await nextTick()
    if (selectionTask.value === SelectionTasks.RESET_SELECTION) selectionTask.value = SelectionTasks.NONE
  }

  function resetSelection(): void {
    const isDrawn = selectionTask.value === SelectionTasks.PROCESS_SELECTION
    if (getters['MaterialsStore/getSelectedLocator'] && !isDrawn) void removeSelection()
  }

  function closeMenu(): void {
    hiding = undefined
    menu.value = undefined
    closeDictionary(true)
    if (!getters['PlaybackStore/isDisplayScrubber']) void restoreScrubber(store)
  }

  function hideMenu(delay = HIDE_DELAY): void {
    if (!menu.value) return
    clearTimeout(hiding)
    if (delay) hiding = setTimeout(closeMenu, delay)
    else closeMenu()
  }

  function resetSelectionAndHideMenu(delay?: number): void {
    resetSelection()
    hideMenu(delay)
  }

  function removeSelectionAndOverlays(): void {
    closeDictionary(true)
    void removeSelection()
    hideMenu()
  }

  function openMenu(locator: InTextRangeLocator): void {
    clearTimeout(hiding)
    hiding = undefined
    const isBusy = [PopupNames.CREATE_ANNOTATION_POPUP, PopupNames.ANNOTATION_INFO_POPUP].some(isOpen)
    // A release over the open menu tells of the same words again.
    if (isBusy || menu.value?.locator === locator) return
    menu.value = { locator, menuOpenContext: createMenuOpenContext(store, locator) }
  }

  /** What the dictionary shows when it is opened. */
  function prepareLookup(locator: InTextRangeLocator): void {
    // One that is open tells of other words.
    closeDictionary()
    const { startLocator, endLocator } = locator
    const publicationId = getters['OpenParameterStore/getPublicationId']
    const part = startLocator.equalsByBasis(endLocator)
      ? locator
      : getters['PublicationStore/getLocatorFromStartToParaEnd'](locator, publicationId)
    const text = getters['ContextStore/isOnline'] ? getters['BookStore/getTextByRangeLocator'](part) : ''
    store.commit('WikiStore/setCurrentText', text.trim())
    void store.dispatch('WikiStore/createExploreData', {
      publicationId,
      selectedLocator: locator,
      selectedPara: ContentDomUtils.getParaDomWrapper(locator),
      sentenceLanguage: getters['BookStore/getParaLanguage'](startLocator.prefixedParagraphId),
      translatorLanguage: getters['WikiStore/getTranslatorLanguage'],
    })
  }

  function endSelection(locator: InTextRangeLocator): void {
    selectionTask.value = SelectionTasks.NONE
    void store.dispatch('MaterialsStore/setSelectedLocator', { locator })
    if (!ContentDomUtils.getParaByRangeLocator(locator)) {
      resetSelectionAndHideMenu()
      void store.dispatch('WikiStore/cancelAllRequests')
      return
    }
    const isNew = menu.value?.locator !== locator
    openMenu(locator)
    if (isNew) prepareLookup(locator)
    void store.dispatch('PlaybackStore/pause')
  }

  function startSelection(): void {
    closeDictionary(false)
    if (getters['AnnotationsStore/getPlayingAnnId']()) {
      void store.dispatch('AnnotationsStore/stopPlayingAnnotation')
    }
    if (isOpen(PopupNames.EXTRAS_POPUP) && !getters['MediaDetectorStore/mediaSize'].wide) {
      void store.dispatch('ManagePopupStore/closePopup', { name: PopupNames.EXTRAS_POPUP })
    }
  }

  function selectionEventHandler(event: SelectionEvent): void {
    switch (event.type) {
      case 'startSelection':
        startSelection()
        break
      case 'processSelection':
        selectionTask.value = SelectionTasks.PROCESS_SELECTION
        hideMenu(0)
        break
      case 'endSelection':
        endSelection(event.data.locator)
        break
      case 'selectionError':
        reportError(event.type, event.data)
    }
  }

  function contextMenuHandler(event: ContextMenuEvent): void {
    switch (event.type) {
      case 'closeContextMenu':
        if (isMediaChanging) return
        closeDictionary(true)
        resetSelectionAndHideMenu()
        break
      case 'readyElementPosition':
        // Whoever was quick to press an entry is elsewhere by now.
        if (hiding || !canDictionaryOpen() || isOpen(PopupNames.DICTIONARY_POPUP)) return
        void store.dispatch('ManagePopupStore/openPopup', {
          name: PopupNames.DICTIONARY_POPUP,
          popupContext: {},
        })
        break
      case 'contextMenuError':
        reportError(event.type, event.data)
    }
  }

  // The text goes to another place.
  watch(
    () => getters['OpenParameterStore/getParaId'],
    (paraId) => {
      if (paraId && getters['OpenParameterStore/isSamePublication'](route)) resetSelectionAndHideMenu(0)
    },
  )
  onBeforeUnmount(() => clearTimeout(hiding))

  return {
    selectionTask,
    menu,
    selectionEventHandler,
    contextMenuHandler,
    start: () => {
      selectionTask.value = SelectionTasks.INIT
    },
    resetSelection,
    resetSelectionAndHideMenu,
    removeSelectionAndOverlays,
    async handleMediaChange() {
      isMediaChanging = true
      removeSelectionAndOverlays()
      await PromiseUtils.wait(MEDIA_CHANGE)
      isMediaChanging = false
    },
  }
}
