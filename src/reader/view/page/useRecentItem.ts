import { onBeforeUnmount } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'

const logger = getLogger('SlugPage')

/** What the page has opened comes first among the recent items; what the network has kept back is none of them. */
export function useRecentItem(): { begin(id: string): void; settle(): void } {
  const { getters, commit, dispatch } = useAppStore()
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
    begin(id) {
      publicationId = id
      void dispatch('RecentBookStore/updateRecentBookItems', { bookId: id })
    },
    /** The page has come to rest, which it does without a text as well. */
    settle() {
      const isTextHere = () =>
        getters['PublicationStore/getParagraphItems'].some(({ paragraph }) => paragraph)
      if (publicationId && isTextHere()) void add()
    },
  }
}
