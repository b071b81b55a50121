import type { AppStore } from '@/core/readerStore'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

interface Selection {
  locator: InTextRangeLocator
  bookId: string
}

/** For old versions of Safari, where a page can write to the clipboard only while it handles a "copy" event. */
function copyWithCommand(store: AppStore, selection: Selection): boolean {
  const handleCopy = (event: ClipboardEvent): void => {
    // Other listeners, such as the one in `useSelectionCopy`, only expect text that the browser copies.
    event.stopImmediatePropagation()
    void store.dispatch('TextCopyStore/copySelectedText', { ...selection, event })
  }
  document.addEventListener('copy', handleCopy, { capture: true, once: true })
  const isCopied = document.execCommand('copy')
  document.removeEventListener('copy', handleCopy, { capture: true })
  return isCopied
}

/** Copies the selected text with its source and a link to it. Returns false if that fails. */
export async function copySelection(store: AppStore, selection: Selection): Promise<boolean> {
  /** Settles when the store contains the text to copy, with a short link if possible. */
  const prepared = store.dispatch('TextCopyStore/getShortenLink', selection)
  const isOldSafari = store.getters['ContextStore/isSafari'] && !('write' in (navigator.clipboard ?? {}))
  if (isOldSafari) {
    // The handler of the "copy" event cannot wait for this.
    await prepared
    if (copyWithCommand(store, selection)) return true
  }
  return store.dispatch('TextCopyStore/copySelectedText', { ...selection, prepared })
}
