import { debounce } from 'es-toolkit'
import { nextTick, onBeforeUnmount, onMounted } from 'vue'
import { AppConstants } from '@/core/constants/AppConstants'
import { useAppStore } from '@/core/store'
import { usePageAddress } from '@/layouts/page/usePageAddress'

const SAVE_DELAY_MS = 500

const findScroller = (): Element | null =>
  document.querySelector(`.${AppConstants.MANAGE_PUBLICATION_SCROLL_CLASS}`)

/** The browser keeps what is on the screen in its place when something above it grows or shrinks. */
const keepInPlace = (isKept: boolean): void => {
  document.documentElement.style.overflowAnchor = isKept ? '' : 'none'
}

/** Brings who comes back to a page of the catalogue to the place where they left it. */
export function useScrollRestoration(): void {
  const { getters, commit } = useAppStore()
  if (getters['ContextStore/isEditorApp']) return
  const key = usePageAddress()
  let observer: MutationObserver | undefined

  function restore(): boolean {
    const scroller = findScroller()
    const place = getters['OpenManagePublicationsStore/getRecentScrollPosition'](key)
    // The rows above are still finding the height that they had.
    keepInPlace(!place)
    scroller?.scrollTo(0, place)
    return scroller !== null
  }

  let position: number | undefined
  const save = (): void => {
    if (position !== undefined)
      commit('OpenManagePublicationsStore/setRecentScrollPosition', { key, position })
  }
  const saveLater = debounce(() => {
    keepInPlace(true)
    save()
  }, SAVE_DELAY_MS)

  function follow(): void {
    position = findScroller()?.scrollTop ?? position
    saveLater()
  }

  onMounted(async () => {
    window.addEventListener('scroll', follow)
    // Rows that appear only now would move the page.
    await nextTick()
    if (restore()) return
    // The head of the document comes after the page.
    observer = new MutationObserver(() => restore() && observer?.disconnect())
    observer.observe(document.documentElement, { attributeFilter: ['class'] })
  })
  onBeforeUnmount(() => {
    window.removeEventListener('scroll', follow)
    observer?.disconnect()
    // The head of the document may have gone already, and with it the place.
    saveLater.flush()
    keepInPlace(true)
  })
}
