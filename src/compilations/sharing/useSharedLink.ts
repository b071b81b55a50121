import { onMounted, ref, type Ref } from 'vue'
import type { SocialSharingContext } from '@/compilations/sharing/SocialSharingContext'
import type { SharedText } from '@/compilations/sharing/shareUrls'
import { shortenWithTimeout } from '@/compilations/shortener/shortenWithTimeout'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore as ReaderStore } from '@/core/readerStore'
import { hasStoreModule, useAppStore, type AppStore } from '@/core/store'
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

/** Returns the store with the modules of the reader. They are missing if the user has not opened a book yet. */
const findReaderStore = (store: AppStore): ReaderStore | undefined =>
  hasStoreModule(store, 'TextCopyStore') ? (store as ReaderStore) : undefined

/** Returns an empty string if there is nothing to link to. */
async function loadPublicationLink(
  store: ReaderStore,
  { bookId, locator }: SocialSharingContext,
): Promise<string> {
  if (!bookId) return ''
  // Only the owner can open a compilation by its id, so others need the public link.
  if (bookId.startsWith(documentPrefixes.compilation)) {
    return shortenWithTimeout(await store.dispatch('CompilationsStore/share', bookId))
  }
  if (locator) return store.dispatch('TextCopyStore/getShortenLink', { locator, bookId })
  return store.dispatch('TextCopyStore/getShortBookLink', { bookId })
}

/**
 * Loads the link to share, a short one if possible. The link leads to a compilation, a book, selected text in a book
 * (`locator`), or the URL `linkToShare`.
 */
export function useSharedLink(context: () => SocialSharingContext): SharedLink {
  const store = useAppStore()
  const sharedLink = ref(context().shortLink ?? '')

  async function loadLink(): Promise<string> {
    const readerStore = findReaderStore(store)
    const publicationLink = readerStore && (await loadPublicationLink(readerStore, context()))
    if (publicationLink) return publicationLink
    const { linkToShare } = context()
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

  function getSharedText(): SharedText {
    const link = sharedLink.value
    const readerStore = findReaderStore(store)
    const { bookId, locator } = context()
    if (!readerStore || !bookId || !locator) return { link, text: '' }
    return { link, text: readerStore.getters['TextCopyStore/getSelectedText']({ locator, bookId }) }
  }

  function getCopiedText(): string {
    const isTextSelected = Boolean(context().locator)
    const quote = isTextSelected && findReaderStore(store)?.getters['TextCopyStore/getCopyPresentation']
    return quote || sharedLink.value
  }

  return { sharedLink, getSharedText, getCopiedText }
}
