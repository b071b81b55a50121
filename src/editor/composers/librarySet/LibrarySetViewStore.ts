import { uniqBy } from 'es-toolkit'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import type { ActionStore } from '@/core/store'
import { findItemIndex, insertItem, moveItem, removeItem, type ComposedList } from '@/editor/ComposedList'
import {
  summarizePublications,
  createLibrarySetView,
  type LibrarySetEditInfo,
  type LibrarySetView,
} from '@/editor/composers/librarySet/LibrarySetView'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

interface State {
  librarySetView: LibrarySetView
  /**
   * The ids of the set's publications that the catalogue does not contain, for example because the books could not be
   * loaded. The page does not show them, but they stay in the set when it is saved.
   */
  missingIds: readonly string[]
}

interface IdPayload {
  id: string
}

type Store = ActionStore<State, 'LibrarySetViewStore'>

const getList = ({ librarySetView }: State): ComposedList<PublicationRecord> => ({
  items: librarySetView.publications,
  selectedIndex: librarySetView.indexSelectedItem,
})

function setList(state: State, { items, selectedIndex }: ComposedList<PublicationRecord>): void {
  Object.assign(state.librarySetView, {
    publications: items,
    ...summarizePublications(items),
    indexSelectedItem: selectedIndex,
  })
}

/**
 * The library set that an administrator is composing. Changes stay in this store until the administrator saves them.
 */
export const LibrarySetViewStore = {
  state: (): State => ({ librarySetView: createLibrarySetView(), missingIds: [] }),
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
    setMissingIds(state: State, missingIds: readonly string[]): void {
      state.missingIds = missingIds
    },
    updateLibrarySetInfo(state: State, { librarySetInfo }: { librarySetInfo: LibrarySetEditInfo }): void {
      Object.assign(state.librarySetView, librarySetInfo)
    },
    addPublication(state: State, { publication }: { publication: PublicationRecord }): void {
      const list = getList(state)
      if (findItemIndex(list, publication.id) < 0) setList(state, insertItem(list, publication))
    },
    removePublication(state: State, { id }: IdPayload): void {
      setList(state, removeItem(getList(state), id))
    },
    movePublicationUp(state: State, { id }: IdPayload): void {
      setList(state, moveItem(getList(state), id, 'up'))
    },
    movePublicationDown(state: State, { id }: IdPayload): void {
      setList(state, moveItem(getList(state), id, 'down'))
    },
    changeSelectedIndex(state: State, { id }: IdPayload): void {
      state.librarySetView.indexSelectedItem = findItemIndex(getList(state), id)
    },
  },
  actions: {
    /** Reloads the library sets from the server, because another administrator may have changed them. */
    async loadLibrarySet(store: Store): Promise<void> {
      const managePublicationsState = ManagePublicationsStates.LIBRARY_SET
      await store.dispatch('LibraryStore/reinitState', { managePublicationsState, forceRemote: true })
    },

    /**
     * Opens a library set of the catalogue. If the catalogue does not contain it, no library set is open afterwards.
     */
    async initLibrarySet(store: Store, { setId }: { setId: string }): Promise<void> {
      const findPublication = store.getters['LibraryStore/getPublicationById']
      const librarySet = findPublication(setId)
      const publicationIds = librarySet?.publicationIds ?? []
      const publications = publicationIds.flatMap((id) => findPublication(id) ?? [])
      const librarySetView = librarySet
        ? createLibrarySetView(librarySet, publications)
        : createLibrarySetView()
      store.commit('LibrarySetViewStore/setLibrarySetView', librarySetView)
      store.commit(
        'LibrarySetViewStore/setMissingIds',
        publicationIds.filter((id) => !findPublication(id)),
      )
    },
    /** Despite its name, adds the whole record, not only the id. Does nothing if the set already contains it. */
    async addPublicationId(store: Store, payload: { publication: PublicationRecord }): Promise<void> {
      store.commit('LibrarySetViewStore/addPublication', payload)
    },
    async removePublication(store: Store, payload: IdPayload): Promise<void> {
      store.commit('LibrarySetViewStore/removePublication', payload)
    },
    async movePublicationUp(store: Store, payload: IdPayload): Promise<void> {
      store.commit('LibrarySetViewStore/movePublicationUp', payload)
    },
    async movePublicationDown(store: Store, payload: IdPayload): Promise<void> {
      store.commit('LibrarySetViewStore/movePublicationDown', payload)
    },
    async changeSelectedIndex(store: Store, payload: IdPayload): Promise<void> {
      store.commit('LibrarySetViewStore/changeSelectedIndex', payload)
    },
    cancelChanges: (store: Store, payload: { setId: string }): Promise<void> =>
      store.dispatch('LibrarySetViewStore/initLibrarySet', payload),

    /** Saves the library set if it is the open one. Rejects if saving fails. */
    async saveChanges(store: Store, { setId }: { setId: string }): Promise<void> {
      const { librarySetView, missingIds } = store.state
      if (!setId || librarySetView.id !== setId) return
      const allPublications = [...librarySetView.publications, ...missingIds.map((id) => ({ id }))]
      // The administrator can have added a missing publication again after the catalogue was updated.
      const publications = uniqBy(allPublications, ({ id }) => id)
      await store.dispatch('LibraryStore/persistLibrarySet', {
        librarySetView: { ...librarySetView, publications },
      })
    },
  },
}

declare module '@/core/store' {
  interface LateStoreModules {
    LibrarySetViewStore: typeof LibrarySetViewStore
  }
}
