import type { AppMode } from '@/core/constants/application/AppModes'
import type { ActionStore } from '@/core/store'
import type { RecentBookDocument } from '@/data/documents/UserDocuments'
import type { PublicationMeta } from '@/library/records/PublicationMeta'

type State = Record<string, never>

export const RecentBookStore = {
  state: (): State => ({}),
  getters: {},
  mutations: {
    resetRecentBooks(_state: State): void {},
    actualizeRecentBookItem(
      _state: State,
      _payload: { publicationId: string; meta: PublicationMeta },
    ): void {},
  },
  actions: {
    async fillRecentBooksFromDb(_store: ActionStore<State>): Promise<void> {},
    async fillRecentItemStore(
      _store: ActionStore<State>,
      _payload: { appMode: AppMode; recentBooks?: RecentBookDocument },
    ): Promise<void> {},
    async addRecentItem(
      _store: ActionStore<State>,
      _payload: { publicationId?: string; studyClassId?: string; appMode: AppMode },
    ): Promise<void> {},
  },
}

declare module '@/core/store' {
  interface StoreModules {
    RecentBookStore: typeof RecentBookStore
  }
}
