import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import type { ActionStore } from '@/core/store'
import type { PublicationMeta } from '@/library/records/PublicationMeta'

/** What the reader needs of a publication in the catalogue. */
interface CatalogueRecord {
  id: string
  type: PublicationType
  name: string
  slug?: string
  version?: string
  /** The books of a collection. */
  items?: { id: string; slug?: string }[]
}

type State = Record<string, never>

export const LibraryStore = {
  state: (): State => ({}),
  getters: {
    getPublicationById:
      (_state: State) =>
      (_id: string): CatalogueRecord | undefined =>
        undefined,
    getPublicationBySlugWithFallbackById:
      (_state: State) =>
      (_identifier: string): CatalogueRecord | undefined =>
        undefined,
    getPublicationSlugById:
      (_state: State) =>
      (_id: string): string | undefined =>
        undefined,
  },
  mutations: {},
  actions: {
    async transformToClientData(_store: ActionStore<State>): Promise<void> {},
    async actualizeBook(
      _store: ActionStore<State>,
      _payload: { publicationId: string; meta: PublicationMeta },
    ): Promise<void> {},
    async updatePublicationSource(_store: ActionStore<State>, _payload: { bookId: string }): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    LibraryStore: typeof LibraryStore
  }
}
