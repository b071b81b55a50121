import { debounce } from 'es-toolkit'
import { nextTick, onBeforeUnmount, onMounted } from 'vue'
import { AppConstants } from '@/core/constants/AppConstants'
import { useAppStore } from '@/core/store'
import { usePagePath } from '@/layouts/page/usePagePath'

const SAVE_DELAY_MS = 500

/** Returns null until the head settings of the page have set the class of the root element. */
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

  function restorePosition(): boolean {
    const element = findScrollElement()
    const savedPosition = getters['OpenManagePublicationsStore/getRecentScrollPosition'](key)
    // The saved position is correct once all rows have their final height, so the browser must not change it until then.
    setScrollAnchoring(!savedPosition)
    element?.scrollTo(0, savedPosition)
    return element !== null
  }

  let position: number | undefined
  const savePosition = (): void => {
    if (position !== undefined)
      commit('OpenManagePublicationsStore/setRecentScrollPosition', { key, position })
  }
  const handleScrollEnd = debounce(() => {
    setScrollAnchoring(true)
    savePosition()
  }, SAVE_DELAY_MS)

  function handleScroll(): void {
    position = findScrollElement()?.scrollTop ?? position
    handleScrollEnd()
  }

  onMounted(async () => {
    window.addEventListener('scroll', handleScroll)
    // The row of recent books is only rendered after mounting, and moves the rows below it.
    await nextTick()
    if (restorePosition()) return
    // The class of the root element is set later than the page is rendered.
    observer = new MutationObserver(() => {
      if (restorePosition()) observer?.disconnect()
    })
    observer.observe(document.documentElement, { attributeFilter: ['class'] })
  })
  onBeforeUnmount(() => {
    window.removeEventListener('scroll', handleScroll)
    observer?.disconnect()
    // The class of the root element may already be gone, so the last position that was read is saved.
    handleScrollEnd.flush()
    setScrollAnchoring(true)
  })
}
