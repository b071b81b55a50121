import { hasStoreModule, type AppStore } from '@/core/store'

/** The store of the open publication comes with the reader's page. */
export const isCompilationOpen = (store: AppStore): boolean =>
  store.getters['ContextStore/getIsPresentPublicationMounted'] &&
  hasStoreModule(store, 'PublicationStore') &&
  store.getters['PublicationStore/isCompilationOpen']
