import { onScopeDispose } from 'vue'

/** Printed, the page lacks the room of the text that is not drawn, and the browser scrolls it back. */
export function usePlaceAfterPrint(findScrolled: () => Element | undefined): void {
  let top = 0
  const remember = () => (top = findScrolled()?.scrollTop ?? 0)
  const comeBack = () => findScrolled()?.scrollTo({ top, behavior: 'instant' })
  const listening = new AbortController()
  const { signal } = listening
  window.addEventListener('beforeprint', remember, { signal })
  window.addEventListener('afterprint', comeBack, { signal })
  onScopeDispose(() => listening.abort())
}
