import { onBeforeUnmount } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'
import { hasLoadedText } from '@/reader/publication/hasLoadedText'

const logger = getLogger('SlugPage')

/** What the page has opened comes first among the recent items; what the network has kept back is none of them. */
export function useRecentItem(): { startOpening(id: string): void; finishOpening(): void } {
  const store = useAppStore()
  const { getters, commit, dispatch } = store
  let publicationId = ''

  async function add(): Promise<void> {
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
    // Whoever is quicker than the text has opened it all the same.
    if (getters['ContextStore/isOnline']) void add()
    else commit('RecentBookStore/setLastRecentItem', null)
  })

  return {
    /** The toolbar names the publication before its text has come. */
    startOpening(id) {
      publicationId = id
      void dispatch('RecentBookStore/updateRecentBookItems', { bookId: id })
    },
    /** The page has come to rest, which it does without a text as well. */
    finishOpening() {
      if (publicationId && hasLoadedText(store)) void add()
    },
  }
}
