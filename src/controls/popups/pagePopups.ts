import { shallowReactive, watch } from 'vue'
import { useRoute } from 'vue-router'
import { getPageKey } from '@/core/getPageKey'

const closeFunctions = shallowReactive(new Set<() => void>())

/** The popups that components render themselves. `ManagePopupStore` only knows those that `PopupHost` renders. */
export const pagePopups = {
  isAnyOpen: (): boolean => closeFunctions.size > 0,
  /** Closes the popup that was opened last. Returns false if there is none. */
  closeLast(): boolean {
    const close = [...closeFunctions].at(-1)
    close?.()
    return close !== undefined
  },
}

/** While `isOpen` returns true, going back calls `close` and does not leave the page. */
export function closeOnBack(close: () => void, isOpen = (): boolean => true): void {
  watch(
    isOpen,
    (isNowOpen, _before, onCleanup) => {
      if (!isNowOpen) return
      closeFunctions.add(close)
      onCleanup(() => closeFunctions.delete(close))
    },
    { immediate: true },
  )
}

/** Like `closeOnBack`, but also closes when the page changes. For components in a layout, which stays on every page. */
export function closeOnRouteChange(close: () => void, isOpen: () => boolean): void {
  const route = useRoute()
  closeOnBack(close, isOpen)
  watch(
    () => getPageKey(route),
    () => {
      if (isOpen()) close()
    },
  )
}
