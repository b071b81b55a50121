import type { CompilationItem, NewSection } from '@/compilations/items/CompilationItem'
import { moveItemToSection } from '@/compilations/items/moveItems'
import type { CompilationsState } from '@/compilations/store/CompilationsState'
import { positionOf } from '@/compilations/store/readingGetters'
import type { ItemPlace } from '@/compilations/store/recordGetters'
import type { ActionStore } from '@/core/readerStore'
import { documentIds } from '@/data/documents/documentIds'

type Store = ActionStore<CompilationsState>

interface MovedItem extends ItemPlace {
  /** Of a section that is not saved yet. */
  clientSortId?: string
}

const findEdited = (store: Store, paraId: string): CompilationItem | undefined =>
  store.state.editContext.selections[positionOf(paraId)]

/** All of them work on the private copy; nothing is stored before `saveMetaData`. */
export const editActions = {
  /** Its id is made here, so that a second save writes the same document, and items can be moved under it. */
  async appendSection(
    store: Store,
    { selection }: { compilationId: string; selection: NewSection },
  ): Promise<void> {
    const section = { ...selection, _id: documentIds.compilationSectionItem() }
    store.commit('CompilationsStore/addSection', section)
  },
  async removeSelection(store: Store, { paraId }: ItemPlace): Promise<void> {
    const item = findEdited(store, paraId)
    if (item) store.commit('CompilationsStore/removeSelection', { selectionId: item._id })
  },
  async moveSelectionUp(store: Store, { paraId }: MovedItem): Promise<void> {
    const item = findEdited(store, paraId)
    if (item) store.commit('CompilationsStore/moveSelectionUp', { selectionId: item._id })
  },
  async moveSelectionDown(store: Store, { paraId }: MovedItem): Promise<void> {
    const item = findEdited(store, paraId)
    if (item) store.commit('CompilationsStore/moveSelectionDown', { selectionId: item._id })
  },
  async moveToSection(
    store: Store,
    { paraId, sectionId }: { paraId: string; sectionId: string },
  ): Promise<void> {
    const { selections } = store.state.editContext
    store.commit(
      'CompilationsStore/setEditedItems',
      moveItemToSection(selections, positionOf(paraId), sectionId),
    )
  },
  async updateSectionTitle(store: Store, { paraId, title }: ItemPlace & { title: string }): Promise<void> {
    const item = findEdited(store, paraId)
    if (item) store.commit('CompilationsStore/updateSectionTitle', { sectionId: item._id, title })
  },

  async saveMetaData(_store: Store, _data: { compilationId?: string }): Promise<void> {},
  /** Drops the edits, and with them what a failed save would still try to store. */
  async cancelEdit(store: Store, _compilationId: string): Promise<void> {
    store.commit('CompilationsStore/setIsEditMode', false)
  },
  /** Shows what is stored, after a save. */
  async actualizeCompilation(store: Store, { compilationId }: { compilationId: string }): Promise<void> {
    await store.dispatch('CompilationsStore/readMeta', compilationId)
    const { compilations, selections, rawAlignment } = store.state
    store.commit('CompilationsStore/setModifiedAt', compilations[compilationId]?.modifiedAt)
    store.commit('CompilationsStore/setContent', { selections })
    store.commit('CompilationsStore/setAlignmentIndex', rawAlignment)
  },
}
