import { shallowReactive, watch } from 'vue'
import { useRoute } from 'vue-router'
import { getPageKey } from '@/core/getPageKey'

const closers = shallowReactive(new Set<() => void>())

/** What a page shows over itself: the store knows only of the popups that the popup host shows. */
export const pagePopups = {
  isAnyOpen: (): boolean => closers.size > 0,
  /** Whether there was one. */
  closeLast(): boolean {
    const close = [...closers].at(-1)
    close?.()
    return close !== undefined
  },
}

/** Going back takes away what is open, and not the page below it. */
export function closeOnBack(close: () => void, isOpen = (): boolean => true): void {
  watch(
    isOpen,
    (isNowOpen, _before, onCleanup) => {
      if (!isNowOpen) return
      closers.add(close)
      onCleanup(() => closers.delete(close))
    },
    { immediate: true },
  )
}

/** For what may stand in a layout, which stays when the page below changes. */
export function closeOnRouteChange(close: () => void, isOpen: () => boolean): void {
  const route = useRoute()
  closeOnBack(close, isOpen)
  watch(
    () => getPageKey(route),
    () => isOpen() && close(),
  )
}
