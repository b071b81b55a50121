import { watch, type Ref } from 'vue'
import { PopupNames, type PopupName } from '@/core/constants/navigation/PopupNames'
import { useAppStore } from '@/core/store'
import type { ErrorRecord } from '@/layouts/errors/ErrorRecord'
import { ClientNodeContext } from '@/platform/ClientNodeContext'

/** If this hides a scroll bar, its width remains empty, so that the page does not move. */
function setScrollLock(isLocked: boolean): void {
  const page = document.documentElement
  page.classList.remove('body-overflow', 'body-overflow-padding')
  if (!isLocked) return
  const { isDevice, isAndroidBrowser, isIosBrowser } = ClientNodeContext
  const hasScrollBar =
    !isDevice && !isAndroidBrowser && !isIosBrowser && page.scrollHeight > page.clientHeight
  page.classList.add(hasScrollBar ? 'body-overflow-padding' : 'body-overflow')
}

/**
 * Stops the page from scrolling while an annotation, the search or an error covers it. Other popups do this themselves:
 * see `useFocusAndScrollLock`.
 */
export function useScrollLock(error: Ref<ErrorRecord | undefined>): void {
  const { getters } = useAppStore()
  const isPopupOpened = (name: PopupName): boolean => getters['ManagePopupStore/isPopupOpened'](name)

  watch(
    () => isPopupOpened(PopupNames.SEARCH),
    (isSearchOpened) => {
      const isClosedBelowExtras = !isSearchOpened && isPopupOpened(PopupNames.EXTRAS_POPUP)
      // The page stays locked while the extras are open.
      if (!isClosedBelowExtras) setScrollLock(isSearchOpened)
    },
  )
  watch(() => isPopupOpened(PopupNames.ANNOTATION_INFO_POPUP), setScrollLock)
  // An error covers the page until it is reloaded.
  watch(error, () => setScrollLock(true))
}
