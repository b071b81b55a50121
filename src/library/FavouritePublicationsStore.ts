import type { ActionStore } from '@/core/store'
import type { FavouritePublicationsDocument } from '@/data/documents/UserDocuments'

type State = Record<string, never>

export const FavouritePublicationsStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {},
  actions: {
    async initFavouritePublications(
      _store: ActionStore<State>,
      _document?: Pick<FavouritePublicationsDocument, 'favouritePubsMap'>,
    ): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    FavouritePublicationsStore: typeof FavouritePublicationsStore
  }
}
