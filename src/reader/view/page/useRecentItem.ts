import { onBeforeUnmount } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { hasLoadedText } from '@/reader/publication/hasLoadedText'

const logger = getLogger('SlugPage')

/** Adds the open publication to the recent items, unless it could not be loaded because the device is offline. */
export function useRecentItem(): { startOpening(id: string): void; addOpenedPublication(): void } {
  const store = useAppStore()
  const { getters, commit, dispatch } = store
  /** The publication that must still be added to the recent items. Empty if there is none. */
  let pendingId = ''

  async function addToRecentItems(): Promise<void> {
    const item = { publicationId: pendingId, appMode: getters['ContextStore/appModeGetter'] }
    pendingId = ''
    try {
      await dispatch('RecentBookStore/addRecentItem', item)
    } catch (error) {
      logger.warn('Failed to add recent item:', error)
    }
  }

  onBeforeUnmount(() => {
    if (!pendingId) return
    // The user leaves the page before the text was loaded. If the device is offline, the text could not be loaded at
    // all, so the toolbar must no longer show the publication.
    if (getters['ContextStore/isOnline']) void addToRecentItems()
    else commit('RecentBookStore/setLastRecentItem', null)
  })

  return {
    /** Shows the publication in the toolbar before its text is loaded. */
    startOpening(id) {
      pendingId = id
      void dispatch('RecentBookStore/updateRecentBookItems', { bookId: id })
    },
    /** Call this when the page is stable. If it has no text, the publication is not added. */
    addOpenedPublication() {
      if (pendingId && hasLoadedText(store)) void addToRecentItems()
    },
  }
}
