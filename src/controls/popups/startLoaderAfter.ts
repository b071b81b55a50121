import type { AppStore } from '@/core/store'

/** Shows the loader only when something takes longer than `patience`, in ms. Gives back what ends it. */
export function startLoaderAfter({ dispatch }: AppStore, patience: number): () => void {
  let isShown = false
  const timer = setTimeout(() => {
    isShown = true
    void dispatch('ManagePopupStore/startLoader')
  }, patience)
  return () => {
    clearTimeout(timer)
    if (isShown) void dispatch('ManagePopupStore/finishLoader', { isImmediate: true })
    isShown = false
  }
}
