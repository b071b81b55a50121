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
    /** Hears of a phone's Back also on the first page, which would be left; not every browser has it. */
    CloseWatcher?: new () => { onclose: (() => void) | null; destroy(): void }
  }
}

/**
 * In a phone's browser Back takes away what lies over the page before it leaves the page, as the phone's own button
 * does in the application. On every device a text that is being written in a popup stays, and whoever would lose one on
 * another way, or has changed the page itself, is asked.
 */
export function useBackButton(): void {
  const store = useAppStore()
  const { getters } = store
  const router = useRouter()
  const known = router.options.history

  /** A book that did not open has nothing below the popup that says so. */
  function isPageCovered(): boolean {
    const isOpened = getters['ManagePopupStore/isPopupOpened']
    const isPageThere =
      !isOpened(PopupNames.BOOK_NOT_DOWNLOADED_POPUP) &&
      (getters['ContextStore/getIsPresentPublicationMounted'] ||
        router.currentRoute.value.name !== RouteNames.PRESENT_PUBLICATION)
    const isPopupOpen = pagePopups.isAnyOpen() || isOpened()
    return getters['ContextStore/isDeviceBrowser'] && isPageThere && isPopupOpen
  }

  const isOtherPage = ({ state }: PopStateEvent): boolean =>
    router.resolve(String(state?.current ?? location.hash.slice(1))).path !== router.currentRoute.value.path

  /** Whether the page stays. */
  function stay(): boolean {
    const isHeld = hasUnsavedTextInPopup() || isPageCovered()
    if (isHeld) closeTopPopup(store)
    return isHeld
  }

  let isReturning = false

  /** The history stands still while the question is open: the router would lose count of further steps. */
  async function askToGo(steps: number): Promise<void> {
    if (await mayLeavePage(store)) history.go(steps)
  }

  function followStep(event: PopStateEvent): void {
    const position = Number(known.state.position)
    // An address that somebody types has no state yet, and comes next.
    const steps = Number(event.state?.position ?? position + 1) - position
    const isHeld = !isReturning && steps < 0 && stay()
    const isAsked =
      !isReturning && !isHeld && Boolean(steps) && isOtherPage(event) && shouldAskBeforeLeaving()
    if (!isReturning && !isHeld && !isAsked) {
      if (steps === -1 && known.state.isPageRepeated) history.back()
      return
    }
    event.stopImmediatePropagation()
    isReturning = steps !== 0
    if (isReturning) history.go(-steps)
    if (isAsked) void askToGo(steps)
  }

  /** Without a page to go back to, a browser tells nobody of Back: the page gets a second entry, which goes with it. */
  function repeatPage(): void {
    if (known.state.back) return
    const position = Number(known.state.position) + 1
    const state = { ...history.state, back: known.location, forward: null, position, isPageRepeated: true }
    known.push(known.location, state)
  }

  let watcher: InstanceType<NonNullable<Window['CloseWatcher']>> | undefined

  function expectBack(): void {
    watcher?.destroy()
    watcher = undefined
    if (!isPageCovered()) return
    if (!window.CloseWatcher) return repeatPage()
    watcher = new window.CloseWatcher()
    watcher.onclose = () => {
      stay()
      expectBack()
    }
  }

  setHistoryStepHandler(followStep)
  watch(isPageCovered, expectBack, { immediate: true })
  onScopeDispose(() => {
    setHistoryStepHandler(undefined)
    watcher?.destroy()
  })
}
