import { onScopeDispose, watch } from 'vue'

const SCROLL_LOCK_CLASS = 'overflow-y-hidden'

const locking = new Set<symbol>()

/** Whoever has gone on to a field beside the popup stays there, and so does a reader of the text beside it. */
function hasLeft(isBesidePage: boolean, focusedBefore: Element | null): boolean {
  const { activeElement, body } = document
  if (!activeElement || activeElement === body) return isBesidePage
  const popupBelow = focusedBefore?.closest('.v-overlay__content')
  return !activeElement.closest('.v-overlay-container') || Boolean(popupBelow?.contains(activeElement))
}

/** The page behind stands still exactly while a popup is displayed, and gets back the focus that it had. */
export function useDisplayedPopup(
  isDisplayed: () => boolean,
  isBesidePage: () => boolean = () => false,
): void {
  const popup = Symbol()
  let focusedBefore: Element | null = null

  function lock(isLocking: boolean): void {
    if (isLocking) locking.add(popup)
    else locking.delete(popup)
    document.documentElement.classList.toggle(SCROLL_LOCK_CLASS, locking.size > 0)
  }

  function show(isShown: boolean): void {
    if (isShown) {
      focusedBefore = document.activeElement
      return
    }
    if (!hasLeft(isBesidePage(), focusedBefore) && focusedBefore instanceof HTMLElement)
      focusedBefore.focus({ preventScroll: true })
    focusedBefore = null
  }

  watch(isDisplayed, show, { immediate: true })
  watch(() => isDisplayed() && !isBesidePage(), lock, { immediate: true })
  onScopeDispose(() => {
    show(false)
    lock(false)
  })
}
