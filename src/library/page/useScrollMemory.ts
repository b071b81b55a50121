import { debounce } from 'es-toolkit'
import { nextTick, onBeforeUnmount, onMounted } from 'vue'
import { useRoute } from 'vue-router'
import { AppConstants } from '@/core/constants/AppConstants'
import { useAppStore } from '@/core/store'

const SAVE_DELAY_MS = 500

const findScroller = (): Element | null =>
  document.querySelector(`.${AppConstants.MANAGE_PUBLICATION_SCROLL_CLASS}`)

/** Brings who comes back to a page of the catalogue to the place where they left it. */
export function useScrollMemory(): void {
  const { getters, commit } = useAppStore()
  if (getters['ContextStore/isEditorApp']) return
  const key = useRoute().fullPath
  let observer: MutationObserver | undefined

  function restore(): boolean {
    const scroller = findScroller()
    scroller?.scrollTo(0, getters['OpenManagePublicationsStore/getRecentScrollPosition'](key))
    return scroller !== null
  }

  let position: number | undefined
  const save = (): void => {
    if (position !== undefined)
      commit('OpenManagePublicationsStore/setRecentScrollPosition', { key, position })
  }
  const saveLater = debounce(save, SAVE_DELAY_MS)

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
  })
}
