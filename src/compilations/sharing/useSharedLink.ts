import { computed, onMounted, ref, type ComputedRef, type Ref } from 'vue'
import type { SocialSharingContext } from '@/compilations/sharing/SocialSharingContext'
import type { SharedText } from '@/compilations/sharing/shareTargets'
import { shortenInTime } from '@/compilations/shortener/shortenInTime'
import { getLogger } from '@/core/logging/Logger'
import { hasStoreModule, useAppStore } from '@/core/store'
import { documentPrefixes } from '@/data/documents/documentIds'
import { localize } from '@/i18n/LocalizationService'

interface SharedLink {
  /** Empty until it is found. */
  sharedLink: Ref<string>
  locator: ComputedRef<SocialSharingContext['locator']>
  getSharedText: () => SharedText
  /** What a copy gives: a selection goes with its quote and source. */
  getCopiedText: () => string
}

const logger = getLogger('SocialSharingContent')

/** The link of what is shared, a short one where there is one. */
export function useSharedLink(context: () => SocialSharingContext): SharedLink {
  const store = useAppStore()
  const sharedLink = ref(context().shortLink ?? '')
  const locator = computed(() => context().locator || null)

  async function findLink(): Promise<string> {
    const { bookId, linkToShare } = context()
    // Its page in the library is there for its owner alone.
    if (bookId?.startsWith(documentPrefixes.compilation) && hasStoreModule(store, 'CompilationsStore')) {
      return shortenInTime(await store.dispatch('CompilationsStore/share', bookId))
    }
    // The menu also shares where no book was opened yet.
    if (bookId && hasStoreModule(store, 'TextCopyStore')) {
      if (locator.value) {
        await store.dispatch('TextCopyStore/getShortenLink', { locator: locator.value, bookId })
      } else {
        await store.dispatch('TextCopyStore/getShortBookLink', { bookId })
      }
      const link = store.getters['TextCopyStore/getSharedLink']
      if (link) return link
    }
    return linkToShare ? shortenInTime(linkToShare) : ''
  }

  onMounted(async () => {
    if (sharedLink.value) return
    try {
      sharedLink.value = await findLink()
    } catch (error) {
      logger.error('There is no link to share:', error)
      const text = localize('MetaBlock.compilationShareToaster.error')
      await store.dispatch('ManagePopupStore/openErrorToaster', { text })
    }
  })

  return {
    sharedLink,
    locator,
    getSharedText() {
      const { bookId } = context()
      const hasText = locator.value && bookId && hasStoreModule(store, 'TextCopyStore')
      const text = hasText
        ? store.getters['TextCopyStore/getSelectedText']({ locator: locator.value!, bookId })
        : ''
      return { link: sharedLink.value, text }
    },
    getCopiedText: () =>
      (locator.value &&
        hasStoreModule(store, 'TextCopyStore') &&
        store.getters['TextCopyStore/getCopyPresentation']) ||
      sharedLink.value,
  }
}
