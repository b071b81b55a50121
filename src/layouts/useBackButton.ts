import { onScopeDispose, watch } from 'vue'
import { useRouter } from 'vue-router'
import { closeTopPopup } from '@/controls/popups/closeTopPopup'
import { pagePopups } from '@/controls/popups/pagePopups'
import { shouldAskBeforeLeaving, mayLeavePage } from '@/controls/popups/mayLeavePage'
import { hasUnsavedTextInPopup } from '@/controls/popups/unsavedText'
import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { setHistoryStepHandler } from '@/core/historyStepHandler'
import { useAppStore } from '@/core/store'

declare global {
  interface Window {
    /** Reports the back button of a phone, even if there is no page to go back to. Not available in Safari. */
    CloseWatcher?: new () => { onclose: (() => void) | null; destroy(): void }
  }
}

/**
 * Decides what happens when the user goes back or forward, or enters a URL:
 * - In the browser of a phone, going back closes the topmost popup before it leaves the page, like the back button in
 *   the phone application.
 * - On every device, going back does not close a popup with unsaved text.
 * - Before any other step that would lose unsaved text, the user is asked.
 */
export function useBackButton(): void {
  const store = useAppStore()
  const { getters } = store
  const router = useRouter()
  const routerHistory = router.options.history
  /** True while the browser returns to the current page after `undoStep`. */
  let isUndoingStep = false
  let backWatcher: InstanceType<NonNullable<Window['CloseWatcher']>> | undefined

  /** Whether going back should close a popup, and not leave the page. */
  function shouldClosePopupOnBack(): boolean {
    const isOpened = getters['ManagePopupStore/isPopupOpened']
    // If a book could not be opened, there is no page below the popup that says so.
    const isPageBelow =
      !isOpened(PopupNames.BOOK_NOT_DOWNLOADED_POPUP) &&
      (getters['ContextStore/getIsPresentPublicationMounted'] ||
        router.currentRoute.value.name !== RouteNames.PRESENT_PUBLICATION)
    const isPopupOpen = pagePopups.isAnyOpen() || isOpened()
    return getters['ContextStore/isDeviceBrowser'] && isPageBelow && isPopupOpen
  }

  const leadsToOtherPage = ({ state }: PopStateEvent): boolean =>
    router.resolve(String(state?.current ?? location.hash.slice(1))).path !== router.currentRoute.value.path

  /** Closes the topmost popup, unless going back should leave the page. Returns whether the page must stay open. */
  function closePopupInsteadOfPage(): boolean {
    const mustStay = hasUnsavedTextInPopup() || shouldClosePopupOnBack()
    if (mustStay) closeTopPopup(store)
    return mustStay
  }

  /** Returns to the current page. The router does not notice the step, because the event does not reach it. */
  function undoStep(event: PopStateEvent, steps: number): void {
    event.stopImmediatePropagation()
    isUndoingStep = steps !== 0
    if (isUndoingStep) history.go(-steps)
  }

  /**
   * Repeats a step that was undone, if the user agrees. While the question is open, the browser must be at the current
   * page, because the router counts steps from there.
   */
  async function repeatStepIfAllowed(steps: number): Promise<void> {
    if (await mayLeavePage(store)) history.go(steps)
  }

  function handleHistoryStep(event: PopStateEvent): void {
    const position = Number(routerHistory.state.position)
    // If the user has entered a URL, there is no state yet. The new entry follows the current one.
    const newPosition = Number(event.state?.position ?? position + 1)
    const steps = newPosition - position
    if (isUndoingStep) {
      // Usually, the browser is at the current page again, and `steps` is 0. If the user has made another step in the
      // meantime, it is undone, too.
      undoStep(event, steps)
      return
    }
    if (steps < 0 && closePopupInsteadOfPage()) {
      undoStep(event, steps)
      return
    }
    if (steps && leadsToOtherPage(event) && shouldAskBeforeLeaving()) {
      undoStep(event, steps)
      void repeatStepIfAllowed(steps)
      return
    }
    // The user leaves the first page, which has two entries. See `duplicateFirstEntry`.
    if (steps === -1 && routerHistory.state.isPageRepeated) history.back()
  }

  /**
   * Adds a second history entry for the first page. Without it, going back would close the page without an event. When
   * the user leaves the page, `handleHistoryStep` skips the first entry.
   */
  function duplicateFirstEntry(): void {
    if (routerHistory.state.back) return
    const position = Number(routerHistory.state.position) + 1
    const state = {
      ...history.state,
      back: routerHistory.location,
      forward: null,
      position,
      isPageRepeated: true,
    }
    routerHistory.push(routerHistory.location, state)
  }

  /** Makes sure that the next step back is reported, even on the first page. */
  function renewBackWatcher(): void {
    backWatcher?.destroy()
    backWatcher = undefined
    if (!shouldClosePopupOnBack()) return
    if (!window.CloseWatcher) {
      duplicateFirstEntry()
      return
    }
    backWatcher = new window.CloseWatcher()
    backWatcher.onclose = () => {
      closePopupInsteadOfPage()
      // A `CloseWatcher` reports only one step.
      renewBackWatcher()
    }
  }

  setHistoryStepHandler(handleHistoryStep)
  watch(shouldClosePopupOnBack, renewBackWatcher, { immediate: true })
  onScopeDispose(() => {
    setHistoryStepHandler(undefined)
    backWatcher?.destroy()
  })
}
