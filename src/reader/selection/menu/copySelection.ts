import type { AppStore } from '@/core/readerStore'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

interface Selection {
  locator: InTextRangeLocator
  bookId: string
}

/** Old browsers fill the clipboard only from within a copy command of their own. */
function copyByCommand(store: AppStore, selection: Selection): boolean {
  const fill = (event: ClipboardEvent): void => {
    // Nobody else takes it for a copy of the page's text.
    event.stopImmediatePropagation()
    void store.dispatch('TextCopyStore/copySelectedText', { ...selection, event })
  }
  document.addEventListener('copy', fill, { capture: true, once: true })
  const isCopied = document.execCommand('copy')
  document.removeEventListener('copy', fill, { capture: true })
  return isCopied
}

/** Whether the selected words are on the clipboard, with their source and a link back. */
export async function copySelection(store: AppStore, selection: Selection): Promise<boolean> {
  const prepared = store.dispatch('TextCopyStore/getShortenLink', selection)
  const isOld = store.getters['ContextStore/isSafari'] && !('write' in (navigator.clipboard ?? {}))
  if (isOld) {
    await prepared
    if (copyByCommand(store, selection)) return true
  }
  return store.dispatch('TextCopyStore/copySelectedText', { ...selection, prepared })
}
