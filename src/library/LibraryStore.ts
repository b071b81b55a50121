import { detailsGetters } from '@/library/store/detailsGetters'
import { deviceActions } from '@/library/store/deviceActions'
import { createLibraryState } from '@/library/store/LibraryState'
import { libraryMutations } from '@/library/store/libraryMutations'
import { librarySetActions } from '@/library/store/librarySetActions'
import { loadActions } from '@/library/store/loadActions'
import { lookupGetters } from '@/library/store/lookupGetters'
import { requestActions } from '@/library/store/requestActions'
import { searchGetters } from '@/library/store/searchGetters'

/** Every publication that the application knows, in memory. */
export const LibraryStore = {
  state: createLibraryState,
  getters: { ...lookupGetters, ...searchGetters, ...detailsGetters },
  mutations: libraryMutations,
  actions: { ...loadActions, ...deviceActions, ...requestActions, ...librarySetActions },
}

declare module '@/core/store' {
  interface StoreModules {
    LibraryStore: typeof LibraryStore
  }
}
