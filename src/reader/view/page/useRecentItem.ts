import { onBeforeUnmount } from 'vue'
import { getLogger } from '@/core/logging/Logger'
import { useAppStore } from '@/core/readerStore'

const logger = getLogger('SlugPage')

/** What the page has opened comes first among the recent items; what could not be opened is none of them. */
export function useRecentItem(): { begin(id: string): void; add(): Promise<void>; fail(): void } {
  const { getters, commit, dispatch } = useAppStore()
  let publicationId = ''
  let hasFailed = false

  async function add(): Promise<void> {
    if (!publicationId) return
    const item = { publicationId, appMode: getters['ContextStore/appModeGetter'] }
    publicationId = ''
    try {
      await dispatch('RecentBookStore/addRecentItem', item)
    } catch (error) {
      logger.warn('Failed to add recent item:', error)
    }
  }

  onBeforeUnmount(() => {
    if (!hasFailed) void add()
    else if (publicationId) commit('RecentBookStore/setLastRecentItem', null)
  })

  return {
    /** The toolbar names the publication before its text has come. */
    begin(id) {
      publicationId = id
      void dispatch('RecentBookStore/updateRecentBookItems', { bookId: id })
    },
    add,
    fail() {
      hasFailed = true
    },
  }
}
