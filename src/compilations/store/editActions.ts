import { AssetsManager } from '@/assets/AssetsManager'
import type { CompilationEntry, NewSection } from '@/compilations/items/CompilationEntry'
import { moveItemToSection } from '@/compilations/items/moveItems'
import { readItems } from '@/compilations/items/readItems'
import { describeEdit, savedEdits } from '@/compilations/requests/savedEdits'
import { sharedCopies } from '@/compilations/requests/sharedCopies'
import type { CompilationsState } from '@/compilations/store/CompilationsState'
import { positionOf } from '@/compilations/store/readingGetters'
import type { ItemPlace } from '@/compilations/store/recordGetters'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { ActionStore } from '@/core/readerStore'
import { documentIds } from '@/data/documents/documentIds'
import { loadCompilation, loadCompilationItems } from '@/data/loadCompilation'

type Store = ActionStore<CompilationsState>

interface MovedItem extends ItemPlace {
  /** Of a section that is not saved yet. */
  clientSortId?: string
}

const findEdited = (store: Store, paraId: string): CompilationEntry | undefined =>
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

  /** Settles when the edit is stored; until then, and when that fails, it stays as it is. */
  async saveMetaData(store: Store, { compilationId = '' }: { compilationId?: string }): Promise<void> {
    const edit = describeEdit(store.state)
    await sharedCopies.announceChange(compilationId)
    try {
      await savedEdits.save(compilationId, edit)
    } catch (error) {
      // Deleted elsewhere: another try would fail as well.
      if ((error as { type?: string }).type === ErrorTypes.EMPTY_DATA) savedEdits.discard(compilationId)
      throw error
    }
    const stored = await loadCompilation(compilationId)
    const known = new Map(store.state.editContext.selections.map((item) => [item._id, item]))
    const others = readItems(await loadCompilationItems(stored.items.filter((id) => !known.has(id))))
    others.forEach((item) => known.set(item._id, item))
    store.commit(
      'CompilationsStore/setEditedItems',
      stored.items.flatMap((id) => known.get(id) ?? []),
    )
    store.commit('CompilationsStore/applyEditContext')
    await AssetsManager.destroyPublicationAssetState(compilationId)
    await store.dispatch('CompilationsStore/actualizeCompilation', { compilationId })
    await store.dispatch('CompilationsStore/updateCompilation', { compilationId })
    await store.dispatch('CompilationsStore/initAudioLinks', compilationId)
  },
  /** Drops the edits, and with them what a failed save would still try to store. */
  async cancelEdit(store: Store, compilationId: string): Promise<void> {
    savedEdits.discard(compilationId)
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
