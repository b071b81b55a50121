import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { ActionStore } from '@/core/store'
import { arrangeItems, type Arrangement } from '@/editor/arrangeItems'
import {
  countContents,
  createLibrarySetView,
  type LibrarySetEditInfo,
  type LibrarySetView,
} from '@/editor/composers/librarySet/LibrarySetView'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

interface State {
  librarySetView: LibrarySetView
}

interface BookRequest {
  id: string
}

type Store = ActionStore<State, 'LibrarySetViewStore'>

const readArrangement = ({ librarySetView }: State): Arrangement<PublicationRecord> => ({
  items: librarySetView.publications,
  selected: librarySetView.indexSelectedItem,
})

function arrange(state: State, { items, selected }: Arrangement<PublicationRecord>): void {
  const contents = { publications: items, ...countContents(items), indexSelectedItem: selected }
  Object.assign(state.librarySetView, contents)
}

/** The library set that an administrator composes; it reaches the server and the catalogue when it is saved. */
export const LibrarySetViewStore = {
  state: (): State => ({ librarySetView: createLibrarySetView() }),
  getters: {
    getLibrarySetView: ({ librarySetView }: State): LibrarySetView => librarySetView,
    inSet:
      ({ librarySetView }: State) =>
      (id: string): boolean =>
        librarySetView.publications.some((publication) => publication.id === id),
  },
  mutations: {
    setLibrarySetView(state: State, librarySetView: LibrarySetView): void {
      state.librarySetView = librarySetView
    },
    updateLibrarySetInfo(state: State, { librarySetInfo }: { librarySetInfo: LibrarySetEditInfo }): void {
      Object.assign(state.librarySetView, librarySetInfo)
    },
    addPublication(state: State, { publication }: { publication: PublicationRecord }): void {
      const list = readArrangement(state)
      if (arrangeItems.findPlace(list, publication.id) < 0)
        arrange(state, arrangeItems.insert(list, publication))
    },
    removePublication(state: State, { id }: BookRequest): void {
      arrange(state, arrangeItems.remove(readArrangement(state), id))
    },
    movePublicationUp(state: State, { id }: BookRequest): void {
      arrange(state, arrangeItems.move(readArrangement(state), id, 'up'))
    },
    movePublicationDown(state: State, { id }: BookRequest): void {
      arrange(state, arrangeItems.move(readArrangement(state), id, 'down'))
    },
    changeSelectedIndex(state: State, { id }: BookRequest): void {
      state.librarySetView.indexSelectedItem = arrangeItems.findPlace(readArrangement(state), id)
    },
  },
  actions: {
    /** Anew each time: a colleague may have changed a set since the last one was opened. */
    async loadLibrarySet(store: Store): Promise<void> {
      const managePublicationsState = ManagePublicationsStates.LIBRARY_SET
      await store.dispatch('LibraryStore/reinitState', { managePublicationsState, forceRemote: true })
    },

    /** From the catalogue; without such a set there the view stays empty. */
    async initLibrarySet(store: Store, { setId }: { setId: string }): Promise<void> {
      const find = store.getters['LibraryStore/getPublicationById']
      const set = find(setId)
      const publications = (set?.publicationIds ?? []).flatMap((id) => find(id) ?? [])
      const librarySetView = set ? createLibrarySetView(set, publications) : createLibrarySetView()
      store.commit('LibrarySetViewStore/setLibrarySetView', librarySetView)
    },
    async addPublicationId(store: Store, book: { publication: PublicationRecord }): Promise<void> {
      store.commit('LibrarySetViewStore/addPublication', book)
    },
    async removePublication(store: Store, book: BookRequest): Promise<void> {
      store.commit('LibrarySetViewStore/removePublication', book)
    },
    async movePublicationUp(store: Store, book: BookRequest): Promise<void> {
      store.commit('LibrarySetViewStore/movePublicationUp', book)
    },
    async movePublicationDown(store: Store, book: BookRequest): Promise<void> {
      store.commit('LibrarySetViewStore/movePublicationDown', book)
    },
    async changeSelectedIndex(store: Store, book: BookRequest): Promise<void> {
      store.commit('LibrarySetViewStore/changeSelectedIndex', book)
    },
    cancelChanges: (store: Store, set: { setId: string }): Promise<void> =>
      store.dispatch('LibrarySetViewStore/initLibrarySet', set),

    /** Rejects unless the set is stored. */
    async saveChanges(store: Store, { setId }: { setId: string }): Promise<void> {
      const { librarySetView } = store.state
      if (!setId || librarySetView.id !== setId) return
      await store.dispatch('LibraryStore/persistLibrarySet', { librarySetView })
    },
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    LibrarySetViewStore: typeof LibrarySetViewStore
  }
}
