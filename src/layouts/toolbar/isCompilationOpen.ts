import type { ReadStore } from '@/core/store'

/** The store of the open publication comes with the reader's page. */
export const isCompilationOpen = (store: ReadStore): boolean =>
  store.getters['ContextStore/getIsPresentPublicationMounted'] &&
  store.getters['PublicationStore/isCompilationOpen']
