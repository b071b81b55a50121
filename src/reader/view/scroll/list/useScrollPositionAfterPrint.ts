import { onScopeDispose } from 'vue'

/**
 * Printed, the page lacks the room of the text that is not drawn, and the browser scrolls it back. Tells whether it is
 * being printed: no scroll is the reader's then.
 */
export function useScrollPositionAfterPrint(findScrolled: () => Element | undefined): () => boolean {
  let top: number | undefined
  const listening = new AbortController()
  const { signal } = listening
  const printed = matchMedia('print')
  const remember = () => (top = findScrolled()?.scrollTop)
  const comeBack = () => {
    // One browser tells of the end while the page still has its printed form.
    if (printed.matches) return printed.addEventListener('change', comeBack, { once: true, signal })
    findScrolled()?.scrollTo({ top, behavior: 'instant' })
    top = undefined
  }
  window.addEventListener('beforeprint', remember, { signal })
  window.addEventListener('afterprint', comeBack, { signal })
  onScopeDispose(() => listening.abort())
  return () => top !== undefined
}
