import { nextTick, onBeforeUnmount, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { type PopupName, PopupNames } from '@/core/constants/navigation/PopupNames'
import { useAppStore } from '@/core/readerStore'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { restoreScrubber } from '@/reader/following/restoreScrubber'
import type { ContextMenuEvent } from '@/reader/selection/menu/ContextMenuEvent'
import { createMenuOpenContext, type MenuOpenContext } from '@/reader/selection/menu/MenuOpenContext'
import type { SelectionEvent } from '@/reader/selection/SelectionEvent'
import { type SelectionTask, SelectionTasks } from '@/reader/selection/selectionTypes'
import { useSelectionDictionary } from '@/reader/selection/useSelectionDictionary'
import { ContentDomUtils } from '@/reader/text/ContentDomUtils'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** The time until the selection menu closes, in ms. A new selection within this time keeps it open. */
const CLOSE_DELAY = 150
/**
 * In ms. After a change of the layout, the menu is already closing. For this time, its event "closeContextMenu" is
 * ignored.
 */
const MEDIA_CHANGE_DURATION = 200

/** What other parts of the reader view can do with the selection. */
export interface SelectionCommands {
  /** Removes the selection, unless the user is still selecting text. */
  removeFinishedSelection(): void
  /** Like `removeFinishedSelection`, but also closes the selection menu after a delay in ms. */
  removeFinishedSelectionAndMenu(delay?: number): void
  /** Removes the selection in any case, and closes the menu and the dictionary. */
  removeSelectionAndOverlays(): void
  /** Removes the selection after the size of the window has changed. */
  handleMediaChange(): Promise<void>
}

interface OpenedMenu {
  menuOpenContext: MenuOpenContext
  locator: InTextRangeLocator
}

/** Reacts to the events of the text selection: opens and closes the selection menu and the dictionary. */
export function useTextSelection(reportError: (type: string, data: unknown) => void) {
  const store = useAppStore()
  const { getters } = store
  const route = useRoute()
  const { closeDictionary, closeDictionaryOpenedBy, openDictionaryAutomatically, passSelectionToDictionary } =
    useSelectionDictionary()
  /** The current command to `TextSelection`, or else whether the user is selecting text. See `SelectionTasks`. */
  const selectionTask = ref<SelectionTask>()
  const menu = shallowRef<OpenedMenu>()
  /** Set while the menu is about to close. */
  let closeTimer: ReturnType<typeof setTimeout> | undefined
  let isMediaChanging = false

  const isPopupOpen = (name: PopupName): boolean => getters['ManagePopupStore/isPopupOpened'](name)

  function openMenu(locator: InTextRangeLocator): void {
    clearTimeout(closeTimer)
    closeTimer = undefined
    const hasAnnotationPopup =
      isPopupOpen(PopupNames.CREATE_ANNOTATION_POPUP) || isPopupOpen(PopupNames.ANNOTATION_INFO_POPUP)
    // Releasing the mouse button on the open menu reports the same selection again.
    const isOpenForSelection = menu.value?.locator === locator
    if (hasAnnotationPopup || isOpenForSelection) return
    menu.value = { locator, menuOpenContext: createMenuOpenContext(store, locator) }
  }

  function closeMenu(): void {
    closeTimer = undefined
    menu.value = undefined
    closeDictionaryOpenedBy('reader')
    if (!getters['PlaybackStore/isDisplayScrubber']) void restoreScrubber(store)
  }

  /** Closes the menu after a delay in ms, or immediately if the delay is 0. */
  function closeMenuAfter(delay: number): void {
    if (!menu.value) return
    clearTimeout(closeTimer)
    if (delay) closeTimer = setTimeout(closeMenu, delay)
    else closeMenu()
  }

  async function removeSelection(): Promise<void> {
    selectionTask.value = SelectionTasks.RESET_SELECTION
    await nextTick()
    // `TextSelection` only notices changes of this value, so it must change back before the next command.
    if (selectionTask.value === SelectionTasks.RESET_SELECTION) selectionTask.value = SelectionTasks.NONE
  }

  function removeFinishedSelection(): void {
    const isSelecting = selectionTask.value === SelectionTasks.PROCESS_SELECTION
    if (getters['MaterialsStore/getSelectedLocator'] && !isSelecting) void removeSelection()
  }

  function removeFinishedSelectionAndMenu(delay = CLOSE_DELAY): void {
    removeFinishedSelection()
    closeMenuAfter(delay)
  }

  function removeSelectionAndOverlays(): void {
    closeDictionaryOpenedBy('reader')
    void removeSelection()
    closeMenuAfter(CLOSE_DELAY)
  }

  async function handleMediaChange(): Promise<void> {
    isMediaChanging = true
    removeSelectionAndOverlays()
    await PromiseUtils.wait(MEDIA_CHANGE_DURATION)
    isMediaChanging = false
  }

  function handleSelectionStart(): void {
    // If the reader has opened the dictionary, it closes together with the menu.
    closeDictionaryOpenedBy('user')
    if (getters['AnnotationsStore/getPlayingAnnId']()) {
      void store.dispatch('AnnotationsStore/stopPlayingAnnotation')
    }
    if (isPopupOpen(PopupNames.EXTRAS_POPUP) && !getters['MediaDetectorStore/mediaSize'].wide) {
      void store.dispatch('ManagePopupStore/closePopup', { name: PopupNames.EXTRAS_POPUP })
    }
  }

  function handleSelectionEnd(locator: InTextRangeLocator): void {
    selectionTask.value = SelectionTasks.NONE
    void store.dispatch('MaterialsStore/setSelectedLocator', { locator })
    const isTextRendered = ContentDomUtils.getParaByRangeLocator(locator) !== null
    if (!isTextRendered) {
      removeFinishedSelectionAndMenu()
      void store.dispatch('WikiStore/cancelAllRequests')
      return
    }
    const isNewSelection = menu.value?.locator !== locator
    openMenu(locator)
    if (isNewSelection) {
      // The dictionary still shows the words of the last selection.
      closeDictionary()
      passSelectionToDictionary(locator)
    }
    void store.dispatch('PlaybackStore/pause')
  }

  function selectionEventHandler(event: SelectionEvent): void {
    switch (event.type) {
      case 'startSelection':
        handleSelectionStart()
        break
      case 'processSelection':
        selectionTask.value = SelectionTasks.PROCESS_SELECTION
        closeMenuAfter(0)
        break
      case 'endSelection':
        handleSelectionEnd(event.data.locator)
        break
      case 'selectionError':
        reportError(event.type, event.data)
    }
  }

  /** Handles the events of the selection menu, except those for study material. */
  function contextMenuHandler(event: ContextMenuEvent): void {
    switch (event.type) {
      case 'closeContextMenu':
        if (isMediaChanging) return
        closeDictionaryOpenedBy('reader')
        removeFinishedSelectionAndMenu()
        break
      case 'readyElementPosition':
        // If the menu is already closing, the user has clicked one of its entries.
        if (closeTimer) return
        openDictionaryAutomatically(menu.value?.menuOpenContext.isMultipleParaSelected ?? false)
        break
      case 'contextMenuError':
        reportError(event.type, event.data)
    }
  }

  // The reader moves to another paragraph.
  watch(
    () => getters['OpenParameterStore/getParaId'],
    (paraId) => {
      if (paraId && getters['OpenParameterStore/isSamePublication'](route)) removeFinishedSelectionAndMenu(0)
    },
  )
  onBeforeUnmount(() => clearTimeout(closeTimer))

  return {
    selectionTask,
    menu,
    selectionEventHandler,
    contextMenuHandler,
    /** Called when the text is stable. */
    prepareSelection: () => {
      selectionTask.value = SelectionTasks.INIT
    },
    removeFinishedSelection,
    removeFinishedSelectionAndMenu,
    removeSelectionAndOverlays,
    handleMediaChange,
  }
}
