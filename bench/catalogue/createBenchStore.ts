/*
 * Creates a store with the real `LibraryStore` and fixed getters in place of its neighbours: an
 * online guest in the reader application, with English as the language and no recent books.
 */
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/store'
import { LibraryStore } from '@/library/LibraryStore'

export const createBenchStore = (): RootStore =>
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
