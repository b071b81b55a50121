import { onScopeDispose, watch } from 'vue'

const SCROLL_LOCK_CLASS = 'overflow-y-hidden'

const displayed = new Set<symbol>()

/** Whoever has gone on to a field beside the popup stays there. */
function hasLeft(): boolean {
  const { activeElement, body } = document
  return activeElement !== null && activeElement !== body && !activeElement.closest('.v-overlay-container')
}

/** The page behind stands still exactly while a popup is displayed, and gets back the focus that it had. */
export function useDisplayedPopup(isDisplayed: () => boolean): void {
  const popup = Symbol()
  let focusedBefore: Element | null = null

  function show(isShown: boolean): void {
    if (isShown === displayed.has(popup)) return
    if (isShown) {
      displayed.add(popup)
      focusedBefore = document.activeElement
    } else {
      displayed.delete(popup)
      if (!hasLeft() && focusedBefore instanceof HTMLElement) focusedBefore.focus({ preventScroll: true })
    }
    document.documentElement.classList.toggle(SCROLL_LOCK_CLASS, displayed.size > 0)
  }

  watch(isDisplayed, show, { immediate: true })
  onScopeDispose(() => show(false))
}
