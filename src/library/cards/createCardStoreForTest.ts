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
  isGuest?: boolean
  favouriteIds?: string[]
  recentIds?: string[]
  progress?: { readPercent: number; completed: boolean }
}

/** Where cards and rows lead. */
export const cardPaths = {
  slug: '/book/:slug/',
  'collection-id': '/collection/:id/',
  'category-name': '/category/:name/',
  'author-authorSlug': '/author/:authorSlug/',
}

/** A store with all that cards and rows ask for. They follow a reactive world. */
export const createCardStoreForTest = (world: CardTestState = {}): RootStore =>
  createStoreForTest({
    LibraryStore,
    ManagePopupStore,
    MediaDetectorStore,
    OpenManagePublicationsStore,
    ContextStore: {
      getters: {
        brand: () => world.brand ?? 'qor',
        isOnline: () => world.isOnline ?? true,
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
      getters: { isFavouritePublication: () => (id: string) => world.favouriteIds?.includes(id) ?? false },
      actions: { toggleFavourites: async () => undefined },
    },
    ProgressStore: {
      getters: {
        getPublicationProgress: () => () => createProgressSummary(world.progress),
      },
    },
    RecentBookStore: {
      getters: { getRecentBookIds: () => world.recentIds ?? [], getRecentBooks: () => [] },
    },
    UserStore: { getters: { isGuestUser: () => world.isGuest ?? true, getUser: () => ({}) } },
  })
