import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { PublicationsLoaderRemoteService } from '@/library/loading/PublicationsLoaderRemoteService'
import { detailsGetters } from '@/library/store/detailsGetters'
import { deviceActions } from '@/library/store/deviceActions'
import { lazyEditorActions } from '@/library/store/lazyEditorActions'
import { editorMutations } from '@/library/store/editorMutations'
import { libraryMutations } from '@/library/store/libraryMutations'
import { createLibraryState } from '@/library/store/LibraryState'
import { loadActions } from '@/library/store/loadActions'
import { lookupGetters } from '@/library/store/lookupGetters'
import { requestActions } from '@/library/store/requestActions'
import { searchGetters } from '@/library/store/searchGetters'

const logger = getLogger('LibraryStore')

/**
 * The catalogue: all publications that the application has loaded from the server and the device. There is one
 * catalogue for each type, such as `books` and `compilations`. The text of the open publication is in `BookStore` or
 * `CompilationsStore`.
 */
export const LibraryStore = {
  state: createLibraryState,
  getters: { ...lookupGetters, ...searchGetters, ...detailsGetters },
  mutations: { ...libraryMutations, ...editorMutations },
  actions: { ...loadActions, ...deviceActions, ...requestActions, ...lazyEditorActions },

  /** Deletes the cached catalogue, because it contains the user's suggested books. */
  async onSignOut(store: AppStore): Promise<void> {
    await PublicationsLoaderRemoteService.clearCacheData().catch((error) =>
      logger.error(`The cached catalogue could not be deleted: ${error}`),
    )
    // These view modes also show the user's suggested books and compilations, so the next user needs them loaded again.
    await store.dispatch('LibraryStore/destroyStates', [
      ManagePublicationsStates.LIBRARY,
      ManagePublicationsStates.COMPILATIONS,
    ])
  },
}

declare module '@/core/store' {
  interface StoreModules {
    LibraryStore: typeof LibraryStore
  }
}
