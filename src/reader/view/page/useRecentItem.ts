import { onBeforeUnmount } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { hasLoadedText } from '@/reader/publication/hasLoadedText'

const logger = getLogger('SlugPage')

/** Adds the open publication to the recent items, unless it could not be loaded because the device is offline. */
export function useRecentItem(): { startOpening(id: string): void; addOpenedPublication(): void } {
  const store = useAppStore()
  const { getters, commit, dispatch } = store
  /** The publication that is being opened. Empty when it has been added. */
  let publicationId = ''

  async function addToRecentItems(): Promise<void> {
    const item = { publicationId, appMode: getters['ContextStore/appModeGetter'] }
    publicationId = ''
    try {
      await dispatch('RecentBookStore/addRecentItem', item)
    } catch (error) {
      logger.warn('Failed to add recent item:', error)
    }
  }

  onBeforeUnmount(() => {
    if (!publicationId) return
    // `publicationId` is still set, so the user leaves the page before the text was loaded.
    if (getters['ContextStore/isOnline']) void addToRecentItems()
    else commit('RecentBookStore/setLastRecentItem', null)
  })

  return {
    /** Shows the publication in the toolbar before its text is loaded. */
    startOpening(id) {
      publicationId = id
      void dispatch('RecentBookStore/updateRecentBookItems', { bookId: id })
    },
    /** Call this when the page is stable. If it has no text, the publication is not added. */
    addOpenedPublication() {
      if (publicationId && hasLoadedText(store)) void addToRecentItems()
    },
  }
}
