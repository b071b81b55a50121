import { hasStoreModule, type AppStore } from '@/core/store'

/** Returns false until the reader has loaded `PublicationStore`. */
export const isCompilationOpen = (store: AppStore): boolean =>
  store.getters['ContextStore/getIsPresentPublicationMounted'] &&
  hasStoreModule(store, 'PublicationStore') &&
  store.getters['PublicationStore/isCompilationOpen']
