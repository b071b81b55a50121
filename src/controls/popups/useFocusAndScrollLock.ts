import { nextTick, onScopeDispose, watch } from 'vue'

interface PopupOptions {
  isDisplayed: () => boolean
  isNonModal?: () => boolean
  /** Returns the element with the popup's content while it is rendered. */
  findContent?: () => Element | null | undefined
}

const SCROLL_LOCK_CLASS = 'overflow-y-hidden'
const POPUP_CONTENT = '.v-overlay__content'

/** The open popups that prevent scrolling of the page. */
const lockingPopups = new Set<symbol>()

/**
 * For each open popup, the elements that can get the focus when it closes. The first one had the focus when the popup
 * opened. The others are those of the popup that was already open.
 */
const openers = new Map<symbol, Element[]>()

/**
 * Focuses the first element that can still have the focus. For example, if a popup was opened from a menu, the menu
 * entry is gone, and the menu's button gets the focus.
 */
function focusFirstFocusable(elements: (Element | null | undefined)[]): void {
  for (const element of elements) {
    if (element instanceof HTMLElement) element.focus({ preventScroll: true })
    if (document.activeElement === element && element !== document.body) return
  }
}

/** Prevents scrolling of the page below a modal popup, and returns the focus to the page when the popup closes. */
export function useFocusAndScrollLock({ isDisplayed, isNonModal, findContent }: PopupOptions): void {
  const popup = Symbol()
  /** The element that had the focus when the popup was hidden. It gets the focus again when the popup reappears. */
  let lastFocused: Element | null = null

  function updateScrollLock(isLocking: boolean): void {
    if (isLocking) lockingPopups.add(popup)
    else lockingPopups.delete(popup)
    document.documentElement.classList.toggle(SCROLL_LOCK_CLASS, lockingPopups.size > 0)
  }

  /** Whether the user has moved the focus to the page or to another popup. It must then stay there. */
  function isFocusElsewhere(): boolean {
    const { activeElement, body } = document
    // No element has the focus. Next to a non-modal popup, the user has clicked the text of the page. A modal popup
    // does not allow that, so the element with the focus was removed.
    if (!activeElement || activeElement === body) return Boolean(isNonModal?.())
    const content = activeElement.closest(POPUP_CONTENT)
    // The focus can't stay in a menu, which soon closes.
    return content !== findContent?.() && !content?.closest('.v-menu')
  }

  /** Remembers the focused element when the popup opens, and returns the focus to it when the popup closes. */
  function updateFocus(isShown: boolean): void {
    const ownOpeners = openers.get(popup) ?? []
    openers.delete(popup)
    const { activeElement } = document
    const outerOpeners = [...openers.values()].at(-1) ?? []
    if (isShown) {
      openers.set(popup, activeElement ? [activeElement, ...outerOpeners] : outerOpeners)
      if (lastFocused) void nextTick(() => focusFirstFocusable([lastFocused, findContent?.()]))
    } else if (!isFocusElsewhere()) {
      lastFocused = activeElement
      focusFirstFocusable(ownOpeners)
    }
  }

  watch(isDisplayed, updateFocus, { immediate: true })
  watch(() => isDisplayed() && !isNonModal?.(), updateScrollLock, { immediate: true })
  onScopeDispose(() => {
    updateFocus(false)
    updateScrollLock(false)
  })
}
