import type { ManagePublicationsState } from '@/core/constants/navigation/ManagePublicationsStates'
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

interface StateLoad {
  managePublicationsState: ManagePublicationsState
  forceRemote: boolean
}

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
    async initState(_store: ActionStore<State>, _load: StateLoad): Promise<null> {
      return null
    },
    async reinitState(_store: ActionStore<State>, _load: StateLoad): Promise<null> {
      return null
    },
    async destroyStates(_store: ActionStore<State>, _states: ManagePublicationsState[]): Promise<void> {},
    async actualizeStores(_store: ActionStore<State>): Promise<void> {},
    async startActualizeStores(_store: ActionStore<State>): Promise<void> {},
    async getNewBookIds(_store: ActionStore<State>): Promise<void> {},
    async initCompilationCoversList(_store: ActionStore<State>): Promise<void> {},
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
