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
 *
 * A web page cannot prevent a step in the history: it can only make the same step in the other direction. For example,
 * the user has opened a popup on the page "book", and goes back:
 * ```
 * library  [book]    the popup is open
 * [library]  book    the browser has gone back and reports this; `undoStep` goes forward again
 * library  [book]    the popup is closed, the page is still open
 * ```
 * The router must not notice these steps. So `handleHistoryStep` runs before the router's own listener, see
 * `listenForHistorySteps`.
 *
 * While a popup is open, the browser of a phone reports the back button to a `CloseWatcher`, without a step in the
 * history. Browsers without `CloseWatcher` would leave the first page without an event. So this page gets a second entry,
 * see `duplicateFirstEntry`.
 */
export function useBackButton(): void {
  const store = useAppStore()
  const { getters } = store
  const router = useRouter()
  const routerHistory = router.options.history
  /** True while the browser returns to the current page after `undoStep`. */
  let isUndoingStep = false
  let backWatcher: InstanceType<NonNullable<Window['CloseWatcher']>> | undefined

  /** Returns false while a book is loading, and if it could not be opened: then there is only a popup that says so. */
  function hasPageBelowPopups(): boolean {
    if (getters['ManagePopupStore/isPopupOpened'](PopupNames.BOOK_NOT_DOWNLOADED_POPUP)) return false
    const isReader = router.currentRoute.value.name === RouteNames.PRESENT_PUBLICATION
    return !isReader || getters['ContextStore/getIsPresentPublicationMounted']
  }

  /** Whether going back should close a popup, and not leave the page. */
  function shouldClosePopupOnBack(): boolean {
    const isPopupOpen = pagePopups.isAnyOpen() || getters['ManagePopupStore/isPopupOpened']()
    return getters['ContextStore/isDeviceBrowser'] && isPopupOpen && hasPageBelowPopups()
  }

  const shouldStayOnBack = (): boolean => hasUnsavedTextInPopup() || shouldClosePopupOnBack()

  const leadsToOtherPage = ({ state }: PopStateEvent): boolean =>
    router.resolve(String(state?.current ?? location.hash.slice(1))).path !== router.currentRoute.value.path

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
    if (steps < 0 && shouldStayOnBack()) {
      closeTopPopup(store)
      undoStep(event, steps)
      return
    }
    if (steps && leadsToOtherPage(event) && shouldAskBeforeLeaving()) {
      undoStep(event, steps)
      void repeatStepIfAllowed(steps)
      return
    }
    // The browser has only gone from the second entry of the first page to its first entry. It must go back once more
    // to leave the page.
    if (steps === -1 && routerHistory.state.isPageRepeated) history.back()
  }

  /** Adds a second history entry for the first page, so that the next step back is reported as an event. */
  function duplicateFirstEntry(): void {
    const isFirstPage = !routerHistory.state.back
    if (!isFirstPage) return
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
      if (shouldStayOnBack()) closeTopPopup(store)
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
