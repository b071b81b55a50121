import { debounce } from 'es-toolkit'
import { nextTick, onBeforeUnmount, onMounted } from 'vue'
import { AppConstants } from '@/core/constants/AppConstants'
import { useAppStore } from '@/core/store'
import { usePagePath } from '@/layouts/page/usePagePath'

const SAVE_DELAY_MS = 500

/** Returns the root element, or null until `usePageHead` has added the scroll class to it. */
const findScrollElement = (): Element | null =>
  document.querySelector(`.${AppConstants.MANAGE_PUBLICATION_SCROLL_CLASS}`)

/** Scroll anchoring: the browser corrects the scroll position when the height of the content above changes. */
const setScrollAnchoring = (isEnabled: boolean): void => {
  document.documentElement.style.overflowAnchor = isEnabled ? '' : 'none'
}

/** Saves the scroll position of a page of the library, and restores it when the user returns to the page. */
export function useScrollRestoration(): void {
  const { getters, commit } = useAppStore()
  if (getters['ContextStore/isEditorApp']) return
  const key = usePagePath()
  let observer: MutationObserver | undefined

  /** Returns false if the root element does not have its scroll class yet. */
  function restorePosition(): boolean {
    const element = findScrollElement()
    const savedPosition = getters['OpenManagePublicationsStore/getRecentScrollPosition'](key)
    // The saved position is correct once all rows have their final height, so the browser must not change it until
    // then.
    setScrollAnchoring(!savedPosition)
    element?.scrollTo(0, savedPosition)
    return element !== null
  }

  let lastPosition: number | undefined
  const savePosition = (): void => {
    if (lastPosition !== undefined)
      commit('OpenManagePublicationsStore/setRecentScrollPosition', { key, position: lastPosition })
  }
  const handleScrollEnd = debounce(() => {
    setScrollAnchoring(true)
    savePosition()
  }, SAVE_DELAY_MS)

  function handleScroll(): void {
    lastPosition = findScrollElement()?.scrollTop ?? lastPosition
    handleScrollEnd()
  }

  onMounted(async () => {
    window.addEventListener('scroll', handleScroll)
    // Wait for the row of recent books. It is only rendered after mounting, and moves the rows below it.
    await nextTick()
    if (restorePosition()) return
    // Try again when the class of the root element changes.
    observer = new MutationObserver(() => {
      if (restorePosition()) observer?.disconnect()
    })
    observer.observe(document.documentElement, { attributeFilter: ['class'] })
  })
  onBeforeUnmount(() => {
    window.removeEventListener('scroll', handleScroll)
    observer?.disconnect()
    // Saves `lastPosition`. It cannot be read again, because the root element may already have lost its scroll class.
    handleScrollEnd.flush()
    setScrollAnchoring(true)
  })
}
