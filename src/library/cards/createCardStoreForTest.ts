import type { Brand } from '@/core/constants/application/Brands'
import { ManagePopupStore } from '@/controls/popups/ManagePopupStore'
import { createStoreForTest } from '@/core/createStoreForTest'
import type { RootStore } from '@/core/store'
import { MediaDetectorStore } from '@/layouts/MediaDetectorStore'
import { OpenManagePublicationsStore } from '@/layouts/OpenManagePublicationsStore'
import { LibraryStore } from '@/library/LibraryStore'
import { createProgressSummary } from '@/library/records/PublicationProgressSummary'

export interface CardTestState {
  brand?: Brand
  isOnline?: boolean
  retryRound?: number
  isGuest?: boolean
  favouriteIds?: string[]
  recentIds?: string[]
  progress?: { readPercent: number; completed: boolean }
}

/** The routes to which cards and category rows link, for `mountForTest`. */
export const cardPaths = {
  slug: '/book/:slug/',
  'collection-id': '/collection/:id/',
  'category-name': '/category/:name/',
  'author-authorSlug': '/author/:authorSlug/',
}

/**
 * Creates a store with everything that cards and category rows use. A test can pass a reactive `state`, and change it
 * later to see whether the cards react.
 */
export const createCardStoreForTest = (state: CardTestState = {}): RootStore =>
  createStoreForTest({
    LibraryStore,
    ManagePopupStore,
    MediaDetectorStore,
    OpenManagePublicationsStore,
    ContextStore: {
      getters: {
        brand: () => state.brand ?? 'qor',
        isOnline: () => state.isOnline ?? true,
        getRetryRound: () => state.retryRound ?? 1,
        isEditorApp: () => false,
        isSuggestionsEnabled: () => false,
        getPreviousNotBookRoute: () => null,
        showPublicationProgress: () => true,
        currentLanguageGetter: () => 'en',
        getSystemLanguage: () => 'en',
        getLibraryLanguages: () => ['en'],
        librarySortStrategy: () => 'difficulty',
      },
    },
    FavouritePublicationsStore: {
      getters: { isFavouritePublication: () => (id: string) => state.favouriteIds?.includes(id) ?? false },
      actions: { toggleFavourites: async () => undefined },
    },
    ProgressStore: {
      getters: {
        getPublicationProgress: () => () => createProgressSummary(state.progress),
      },
    },
    RecentBookStore: {
      getters: { getRecentBookIds: () => state.recentIds ?? [], getRecentBooks: () => [] },
    },
    UserStore: { getters: { isGuestUser: () => state.isGuest ?? true, getUser: () => ({}) } },
  })
