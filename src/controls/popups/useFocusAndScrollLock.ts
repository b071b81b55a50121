import { nextTick, onScopeDispose, watch } from 'vue'

interface DisplayedPopup {
  isDisplayed: () => boolean
  isNonModal?: () => boolean
  /** Its place in the page, as long as it has one. */
  findContent?: () => Element | null | undefined
}

const SCROLL_LOCK_CLASS = 'overflow-y-hidden'
const CONTENT = '.v-overlay__content'

const locking = new Set<symbol>()

/** What had the focus before each open popup, then what had it before the popup in which that lies. */
const openers = new Map<symbol, Element[]>()

/** A menu goes with the entry that has opened something else: then its own opener comes next. */
const focusFirst = (elements: (Element | null | undefined)[]): boolean =>
  elements.some((element) => {
    if (element instanceof HTMLElement) element.focus({ preventScroll: true })
    return document.activeElement === element && element !== document.body
  })

/** The page behind stands still exactly while a popup is displayed, and gets back the focus that it had. */
export function useFocusAndScrollLock({ isDisplayed, isNonModal, findContent }: DisplayedPopup): void {
  const popup = Symbol()
  /** For a popup that waits unseen while another one is open. */
  let leftAt: Element | null = null

  function lock(isLocking: boolean): void {
    if (isLocking) locking.add(popup)
    else locking.delete(popup)
    document.documentElement.classList.toggle(SCROLL_LOCK_CLASS, locking.size > 0)
  }

  /** Whoever has gone on beside the popup, or in another one, stays there; so does a reader of the text beside it. */
  function hasLeft(): boolean {
    const { activeElement, body } = document
    if (!activeElement || activeElement === body) return Boolean(isNonModal?.())
    const content = activeElement.closest(CONTENT)
    return content !== findContent?.() && !content?.closest('.v-menu')
  }

  function show(isShown: boolean): void {
    const before = openers.get(popup) ?? []
    openers.delete(popup)
    const { activeElement } = document
    const others = [...openers.values()].at(-1) ?? []
    if (isShown) {
      openers.set(popup, activeElement ? [activeElement, ...others] : others)
      if (leftAt) void nextTick(() => focusFirst([leftAt, findContent?.()]))
    } else if (!hasLeft()) {
      leftAt = activeElement
      focusFirst(before)
    }
  }

  watch(isDisplayed, show, { immediate: true })
  watch(() => isDisplayed() && !isNonModal?.(), lock, { immediate: true })
  onScopeDispose(() => {
    show(false)
    lock(false)
  })
}
