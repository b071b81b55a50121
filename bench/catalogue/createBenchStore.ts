import { createStoreForTest } from '@/core/createStoreForTest'
import type { RunningStore } from '@/core/store'
import { LibraryStore } from '@/library/LibraryStore'

export const createBenchStore = (): RunningStore =>
  createStoreForTest({
    LibraryStore,
    ContextStore: {
      getters: {
        isOnline: () => true,
        isReaderApp: () => true,
        isSuggestionsEnabled: () => true,
        currentLanguageGetter: () => 'en',
      },
    },
    RecentBookStore: { getters: { getRecentBookIds: () => [] } },
    UserStore: { getters: { getUser: () => ({}), isGuestUser: () => true, isLoggingOut: () => false } },
  })
