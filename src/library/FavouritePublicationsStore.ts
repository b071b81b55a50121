import { omit } from 'es-toolkit'
import { getLogger } from '@/core/logging/Logger'
import type { ActionStore, AppStore, DocumentArrival } from '@/core/store'
import { findDocument } from '@/data/documents/findDocument'
import type { FavouriteItem } from '@/data/documents/UserDocuments'
import { RequestService } from '@/data/RequestService'
import { requestForCurrentUser } from '@/session/requestForCurrentUser'

type Favourites = Record<string, FavouriteItem>

interface State {
  /** The favourites, by publication id. Each change replaces the whole object. */
  favouritePublications: Favourites
}

type Store = ActionStore<State>

const logger = getLogger('FavouritePublicationsStore')

async function sendFavouritesRequest<Data>(
  method: string,
  action: string,
  data?: unknown,
): Promise<Data | null> {
  const response = await RequestService.request<Data>(method, 'FavouritePublications', action, data)
  if (!response.ok) throw new Error('The request was not accepted')
  return response.data
}

/** The publications that the user has marked with a heart. */
export const FavouritePublicationsStore = {
  state: (): State => ({ favouritePublications: {} }),
  getters: {
    getFavorites: ({ favouritePublications }: State): Favourites => favouritePublications,
    getFavoritesPublicationsIds: ({ favouritePublications }: State): string[] =>
      Object.keys(favouritePublications),
    isFavouritePublication:
      ({ favouritePublications }: State) =>
      (id: string): boolean =>
        Object.hasOwn(favouritePublications, id),
  },
  mutations: {
    setFavouritePublications(state: State, favourites: Favourites = {}): void {
      state.favouritePublications = favourites
    },
    addToFavourites(state: State, item: FavouriteItem): void {
      state.favouritePublications = { ...state.favouritePublications, [item.id]: item }
    },
    removeFromFavourites(state: State, id: string): void {
      state.favouritePublications = omit(state.favouritePublications, [id])
    },
  },
  actions: {
    /** Takes the favourites from the user's document. Without a document, or if it contains none, requests them. */
    async initFavouritePublications(
      store: Store,
      document?: { favouritePubsMap?: Favourites },
    ): Promise<void> {
      try {
        const hasFavourites = Object.keys(document?.favouritePubsMap ?? {}).length > 0
        const source = hasFavourites
          ? document
          : await requestForCurrentUser(store, () =>
              sendFavouritesRequest<{ favouritePubsMap?: Favourites }>('get', 'getFavouritePublications'),
            )
        // Another user has signed in since. The favourites in the store are theirs.
        if (source === undefined) return
        store.commit('FavouritePublicationsStore/setFavouritePublications', source?.favouritePubsMap)
      } catch (error) {
        logger.error(`Init Favourite Publications failed with: ${error}`)
      }
    },

    async toggleFavourites(store: Store, id: string): Promise<void> {
      if (store.getters['FavouritePublicationsStore/isFavouritePublication'](id)) {
        void store.dispatch('FavouritePublicationsStore/removeFromFavourites', id)
      } else {
        void store.dispatch('FavouritePublicationsStore/addToFavourites', id)
      }
    },

    async addToFavourites(store: Store, id: string): Promise<void> {
      try {
        const publication = store.getters['LibraryStore/getPublicationById'](id)
        if (!publication) throw new Error('It is not in the catalogue')
        const item = { id, type: publication.type, addedAt: Date.now() }
        await sendFavouritesRequest('post', 'addPublicationToFavourites', item)
        store.commit('FavouritePublicationsStore/addToFavourites', item)
      } catch (error) {
        logger.error(`Add publication ${id} to Favourites failed with: ${error}`)
      }
    },

    async removeFromFavourites(store: Store, id: string): Promise<void> {
      try {
        await sendFavouritesRequest('post', 'removePublicationFromFavourites', id)
        store.commit('FavouritePublicationsStore/removeFromFavourites', id)
      } catch (error) {
        logger.error(`Remove publication ${id} from Favourites failed with: ${error}`)
      }
    },
  },

  async onDocuments(store: AppStore, { documents, areOthersOutdated }: DocumentArrival): Promise<void> {
    const document = findDocument(documents, 'FavouritePublications')
    if (document || areOthersOutdated) {
      await store.dispatch('FavouritePublicationsStore/initFavouritePublications', document)
    }
  },
  onSignOut(store: AppStore): void {
    store.commit('FavouritePublicationsStore/setFavouritePublications', {})
  },
}

declare module '@/core/store' {
  interface StoreModules {
    FavouritePublicationsStore: typeof FavouritePublicationsStore
  }
}
