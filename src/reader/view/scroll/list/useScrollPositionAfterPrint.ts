import { onScopeDispose } from 'vue'

/**
 * Restores the scroll position after printing. The printed page has no space for the paragraphs that are not rendered,
 * so the browser scrolls up. Returns a function that checks whether the page is being printed. During that time, scroll
 * events are not caused by the user and must be ignored.
 */
export function useScrollPositionAfterPrint(findScrollElement: () => Element | undefined): () => boolean {
  let scrollTop: number | undefined
  const listeners = new AbortController()
  const { signal } = listeners
  const printMedia = matchMedia('print')
  function savePosition(): void {
    scrollTop = findScrollElement()?.scrollTop
  }
  function restorePosition(): void {
    // Firefox sends "afterprint" while the page still has its printed form.
    if (printMedia.matches) {
      printMedia.addEventListener('change', restorePosition, { once: true, signal })
      return
    }
    findScrollElement()?.scrollTo({ top: scrollTop, behavior: 'instant' })
    scrollTop = undefined
  }
  window.addEventListener('beforeprint', savePosition, { signal })
  window.addEventListener('afterprint', restorePosition, { signal })
  onScopeDispose(() => listeners.abort())
  return () => scrollTop !== undefined
}
