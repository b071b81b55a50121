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

/** The time until the selection menu closes, in ms. A new selection within this time keeps it open. */
const HIDE_DELAY = 150
/** After a change of the layout, the menu closes by itself. Its event is ignored for this time, in ms. */
const MEDIA_CHANGE_DURATION = 200

/** What other parts of the reader view can do with the selection. */
export interface SelectionCommands {
  /** Clears the selection, unless the user is selecting text. */
  resetSelection(): void
  /** Like `resetSelection`, but also closes the selection menu after a delay in ms. */
  resetSelectionAndHideMenu(delay?: number): void
  /** Clears the selection in any case, and closes the menu and the dictionary. */
  removeSelectionAndOverlays(): void
  /** Clears the selection after the size of the window has changed. */
  handleMediaChange(): Promise<void>
}

/** The reader opens the dictionary after a selection, the user with the selection menu. */
type DictionaryOpener = 'reader' | 'user'

interface OpenedMenu {
  menuOpenContext: MenuOpenContext
  locator: InTextRangeLocator
}

/** Reacts to the events of the text selection: opens and closes the selection menu and the dictionary. */
export function useTextSelection(reportError: (type: string, data: unknown) => void) {
  const store = useAppStore()
  const { getters } = store
  const route = useRoute()
  const selectionTask = ref<SelectionTask>()
  const menu = shallowRef<OpenedMenu>()
  let isMediaChanging = false
  let hideTimer: ReturnType<typeof setTimeout> | undefined

  const isOpen = (name: PopupName): boolean => getters['ManagePopupStore/isPopupOpened'](name)

  /** Whether the dictionary opens after each selection. */
  function isDictionaryAutoOpenEnabled(): boolean {
    const settings = getters['ReadingSettingsStore/getReadingSettingsView']
    const { googleTranslate, dictionaryMode, wikiMode, dictionaryAutoOpen } = settings
    return Boolean(dictionaryAutoOpen && (googleTranslate || dictionaryMode || wikiMode))
  }

  /** Returns who has opened the dictionary. Only the selection menu sets `activeTabId`. */
  function getDictionaryOpener(): DictionaryOpener {
    const context = getters['ManagePopupStore/getPopupContext'](PopupNames.DICTIONARY_POPUP)
    return isDictionaryAutoOpenEnabled() && !(context && 'activeTabId' in context) ? 'reader' : 'user'
  }

  /** Closes the dictionary. With `openedBy`, closes it only if it was opened in this way. */
  function closeDictionary({ openedBy }: { openedBy?: DictionaryOpener } = {}): void {
    if (!isOpen(PopupNames.DICTIONARY_POPUP)) return
    if (openedBy !== undefined && getDictionaryOpener() !== openedBy) return
    // With `skipClosing`, the selection stays.
    const popup = { name: PopupNames.DICTIONARY_POPUP, data: { skipClosing: true } }
    void store.dispatch('ManagePopupStore/closePopup', popup)
  }

  /** The dictionary does not open by itself if it would find nothing, or if it would cover most of the text. */
  function shouldOpenDictionary(): boolean {
    return (
      isDictionaryAutoOpenEnabled() &&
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
    const isSelecting = selectionTask.value === SelectionTasks.PROCESS_SELECTION
    if (getters['MaterialsStore/getSelectedLocator'] && !isSelecting) void removeSelection()
  }

  function closeMenu(): void {
    hideTimer = undefined
    menu.value = undefined
    closeDictionary({ openedBy: 'reader' })
    if (!getters['PlaybackStore/isDisplayScrubber']) void restoreScrubber(store)
  }

  /** Closes the menu after a delay in ms, or immediately if the delay is 0. */
  function hideMenu(delay = HIDE_DELAY): void {
    if (!menu.value) return
    clearTimeout(hideTimer)
    if (delay) hideTimer = setTimeout(closeMenu, delay)
    else closeMenu()
  }

  function resetSelectionAndHideMenu(delay?: number): void {
    resetSelection()
    hideMenu(delay)
  }

  function removeSelectionAndOverlays(): void {
    closeDictionary({ openedBy: 'reader' })
    void removeSelection()
    hideMenu()
  }

  function openMenu(locator: InTextRangeLocator): void {
    clearTimeout(hideTimer)
    hideTimer = undefined
    const hasAnnotationPopup = [PopupNames.CREATE_ANNOTATION_POPUP, PopupNames.ANNOTATION_INFO_POPUP].some(
      isOpen,
    )
    // Releasing the mouse button on the open menu reports the same selection again.
    if (hasAnnotationPopup || menu.value?.locator === locator) return
    menu.value = { locator, menuOpenContext: createMenuOpenContext(store, locator) }
  }

  /** Passes the selected text to the dictionary. Closes the dictionary if it still shows other words. */
  function prepareDictionary(locator: InTextRangeLocator): void {
    closeDictionary()
    const { startLocator, endLocator } = locator
    const publicationId = getters['OpenParameterStore/getPublicationId']
    // If several paragraphs are selected, only the first one counts.
    const range = startLocator.equalsByBasis(endLocator)
      ? locator
      : getters['PublicationStore/getLocatorFromStartToParaEnd'](locator, publicationId)
    const text = getters['ContextStore/isOnline'] ? getters['BookStore/getTextByRangeLocator'](range) : ''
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
    const isNewSelection = menu.value?.locator !== locator
    openMenu(locator)
    if (isNewSelection) prepareDictionary(locator)
    void store.dispatch('PlaybackStore/pause')
  }

  function startSelection(): void {
    closeDictionary({ openedBy: 'user' })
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
        closeDictionary({ openedBy: 'reader' })
        resetSelectionAndHideMenu()
        break
      case 'readyElementPosition':
        // If the menu is already closing, the user has clicked one of its entries.
        if (hideTimer || !shouldOpenDictionary() || isOpen(PopupNames.DICTIONARY_POPUP)) return
        void store.dispatch('ManagePopupStore/openPopup', {
          name: PopupNames.DICTIONARY_POPUP,
          popupContext: {},
        })
        break
      case 'contextMenuError':
        reportError(event.type, event.data)
    }
  }

  // The reader moves to another paragraph.
  watch(
    () => getters['OpenParameterStore/getParaId'],
    (paraId) => {
      if (paraId && getters['OpenParameterStore/isSamePublication'](route)) resetSelectionAndHideMenu(0)
    },
  )
  onBeforeUnmount(() => clearTimeout(hideTimer))

  return {
    selectionTask,
    menu,
    selectionEventHandler,
    contextMenuHandler,
    /** Called when the text is stable. */
    prepareSelection: () => {
      selectionTask.value = SelectionTasks.INIT
    },
    resetSelection,
    resetSelectionAndHideMenu,
    removeSelectionAndOverlays,
    async handleMediaChange() {
      isMediaChanging = true
      removeSelectionAndOverlays()
      await PromiseUtils.wait(MEDIA_CHANGE_DURATION)
      isMediaChanging = false
    },
  }
}
