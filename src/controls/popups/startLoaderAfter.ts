import type { AppStore } from '@/core/store'

/**
 * Shows the loader after `delay` ms. Call the returned function when loading has ended: it cancels or hides the
 * loader.
 */
export function startLoaderAfter({ dispatch }: AppStore, delay: number): () => void {
  let isShown = false
  const timer = setTimeout(() => {
    isShown = true
    void dispatch('ManagePopupStore/startLoader')
  }, delay)
  return () => {
    clearTimeout(timer)
    if (isShown) void dispatch('ManagePopupStore/finishLoader', { isImmediate: true })
    isShown = false
  }
}
