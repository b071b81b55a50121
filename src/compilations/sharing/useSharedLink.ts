import { onMounted, ref, type Ref } from 'vue'
import type { SocialSharingContext } from '@/compilations/sharing/SocialSharingContext'
import type { SharedText } from '@/compilations/sharing/shareUrls'
import { shortenWithTimeout } from '@/compilations/shortener/shortenWithTimeout'
import { getLogger } from '@/core/logging/Logger'
import { hasStoreModule, useAppStore } from '@/core/store'
import { documentPrefixes } from '@/data/documents/documentIds'
import { localize } from '@/i18n/LocalizationService'

interface SharedLink {
  /** An empty string until it is loaded. */
  sharedLink: Ref<string>
  /** Returns what is sent to a service such as Telegram: the link and the selected text. */
  getSharedText: () => SharedText
  /** Returns what the copy button copies: the link, and for selected text also the quote and its source. */
  getCopiedText: () => string
}

const logger = getLogger('SocialSharingContent')

/**
 * Loads the link to share, a short one if possible. The link leads to a compilation, a book, selected text in a book
 * (`locator`), or the URL `linkToShare`.
 */
export function useSharedLink(context: () => SocialSharingContext): SharedLink {
  const store = useAppStore()
  const sharedLink = ref(context().shortLink ?? '')

  async function loadLink(): Promise<string> {
    const { bookId, locator, linkToShare } = context()
    // Only the owner can open a compilation by its id, so others need the public link.
    if (bookId?.startsWith(documentPrefixes.compilation) && hasStoreModule(store, 'CompilationsStore')) {
      return shortenWithTimeout(await store.dispatch('CompilationsStore/share', bookId))
    }
    // This store module is missing if the user shares a link from the menu before opening a book.
    if (bookId && hasStoreModule(store, 'TextCopyStore')) {
      // Both actions return nothing. They store the link for `getSharedLink`.
      if (locator) {
        await store.dispatch('TextCopyStore/getShortenLink', { locator, bookId })
      } else {
        await store.dispatch('TextCopyStore/getShortBookLink', { bookId })
      }
      const link = store.getters['TextCopyStore/getSharedLink']
      if (link) return link
    }
    return linkToShare ? shortenWithTimeout(linkToShare) : ''
  }

  onMounted(async () => {
    if (sharedLink.value) return
    try {
      sharedLink.value = await loadLink()
    } catch (error) {
      logger.error('Failed to load the link to share:', error)
      const text = localize('MetaBlock.compilationShareToaster.error')
      await store.dispatch('ManagePopupStore/openErrorToaster', { text })
    }
  })

  return {
    sharedLink,
    getSharedText() {
      const { bookId, locator } = context()
      const text =
        locator && bookId && hasStoreModule(store, 'TextCopyStore')
          ? store.getters['TextCopyStore/getSelectedText']({ locator, bookId })
          : ''
      return { link: sharedLink.value, text }
    },
    getCopiedText: () =>
      (context().locator &&
        hasStoreModule(store, 'TextCopyStore') &&
        store.getters['TextCopyStore/getCopyPresentation']) ||
      sharedLink.value,
  }
}
