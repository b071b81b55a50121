import { AssetsManager } from '@/assets/AssetsManager'
import type { ExcerptOrSection, NewSection } from '@/compilations/items/ExcerptOrSection'
import { moveItemToSection } from '@/compilations/items/moveItems'
import { parseItems } from '@/compilations/items/parseItems'
import { getChanges, savedChanges } from '@/compilations/requests/savedChanges'
import { sharedCopies } from '@/compilations/requests/sharedCopies'
import type { CompilationsState } from '@/compilations/store/CompilationsState'
import { getItemIndex } from '@/compilations/store/readingGetters'
import type { ItemKey } from '@/compilations/store/compilationGetters'
import { isCompilationOpen } from '@/compilations/store/isCompilationOpen'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import type { ActionStore } from '@/core/readerStore'
import { documentIds } from '@/data/documents/documentIds'
import { loadCompilation, loadCompilationItems } from '@/data/loadCompilation'

/*
 * In edit mode, the user changes a copy of the open compilation, the edit context. In the names of this file, a
 * "selection" is an item of it: an excerpt or a section.
 *
 * Three actions have similar names:
 *
 * - `saveMetaData` saves all changes of the user, not only the metadata. Then it dispatches the other two.
 * - `actualizeCompilation` updates the open compilation in the reader.
 * - `updateCompilation` (in `requestActions.ts`) updates everything else that depends on the compilation, such as its
 *   shared copy.
 */

type Store = ActionStore<CompilationsState>

/**
 * Returns an item in its edited state. Each item is a paragraph of the compilation, and the number in `paraId` is its
 * position.
 */
const findEditedItem = (store: Store, paraId: string): ExcerptOrSection | undefined =>
  store.state.editContext.selections[getItemIndex(paraId)]

async function saveChanges({ state }: Store, compilationId: string): Promise<void> {
  const changes = getChanges(state)
  // Before saving, so that the shared copy is updated even if the user closes the page immediately afterwards.
  await sharedCopies.scheduleRefresh(compilationId)
  try {
    await savedChanges.save(compilationId, changes)
  } catch (error) {
    // The compilation was deleted on another device, so saving would never succeed.
    if ((error as { type?: string }).type === ErrorTypes.EMPTY_DATA) savedChanges.discard(compilationId)
    throw error
  }
}

/**
 * Returns a function that checks whether the user has changed the compilation since this call. It returns false if they
 * have opened another one, whose changes must not be saved in this one.
 */
function trackChanges(store: Store, compilationId: string): () => boolean {
  const { state } = store
  const { selections, meta } = state.editContext
  return () =>
    state.isEditMode &&
    isCompilationOpen(store, compilationId) &&
    (state.editContext.selections !== selections || state.editContext.meta !== meta)
}

/** Returns the edited items in their saved order, with those that other devices have added, without removed ones. */
async function loadSavedItems({ state }: Store, compilationId: string): Promise<ExcerptOrSection[]> {
  const saved = await loadCompilation(compilationId)
  const items = new Map(state.editContext.selections.map((item) => [item._id, item]))
  const newItems = parseItems(await loadCompilationItems(saved.items.filter((id) => !items.has(id))))
  newItems.forEach((item) => items.set(item._id, item))
  return saved.items.flatMap((id) => items.get(id) ?? [])
}

/** Saves the edit context, and copies it to the open compilation. */
async function saveAndShowChanges(store: Store, compilationId: string): Promise<void> {
  const hasNewChanges = trackChanges(store, compilationId)
  await saveChanges(store, compilationId)
  const savedItems = await loadSavedItems(store, compilationId)
  if (!isCompilationOpen(store, compilationId)) return
  // The user has changed something during the save. This is saved first, because `savedItems` would replace it.
  if (hasNewChanges()) return saveAndShowChanges(store, compilationId)
  store.commit('CompilationsStore/setEditedItems', savedItems)
  store.commit('CompilationsStore/applyEditContext')
}

/** Actions for edit mode. They change only the edit context, until `saveMetaData` saves the changes. */
export const editActions = {
  /** Adds a section with an id, so that a repeated save writes the same document, and items can be moved into it. */
  async appendSection(
    store: Store,
    { selection }: { compilationId: string; selection: NewSection },
  ): Promise<void> {
    // Edit mode can have ended while the user was entering the title, because earlier changes were being saved.
    if (!store.state.isEditMode) store.commit('CompilationsStore/setIsEditMode', true)
    const section = { ...selection, _id: documentIds.compilationSectionItem() }
    store.commit('CompilationsStore/addSection', section)
  },
  async removeSelection(store: Store, { paraId }: ItemKey): Promise<void> {
    const item = findEditedItem(store, paraId)
    if (item) store.commit('CompilationsStore/removeSelection', { selectionId: item._id })
  },
  async moveSelectionUp(store: Store, { paraId }: ItemKey): Promise<void> {
    const item = findEditedItem(store, paraId)
    if (item) store.commit('CompilationsStore/moveSelectionUp', { selectionId: item._id })
  },
  async moveSelectionDown(store: Store, { paraId }: ItemKey): Promise<void> {
    const item = findEditedItem(store, paraId)
    if (item) store.commit('CompilationsStore/moveSelectionDown', { selectionId: item._id })
  },
  async moveToSection(
    store: Store,
    { paraId, sectionId }: { paraId: string; sectionId: string },
  ): Promise<void> {
    const { selections } = store.state.editContext
    store.commit(
      'CompilationsStore/setEditedItems',
      moveItemToSection(selections, getItemIndex(paraId), sectionId),
    )
  },
  async updateSectionTitle(store: Store, { paraId, title }: ItemKey & { title: string }): Promise<void> {
    const item = findEditedItem(store, paraId)
    if (item) store.commit('CompilationsStore/updateSectionTitle', { sectionId: item._id, title })
  },

  /** Saves all changes, even those that the user makes during the save. If that fails, keeps the edit context. */
  async saveMetaData(store: Store, { compilationId }: { compilationId: string }): Promise<void> {
    await saveAndShowChanges(store, compilationId)
    const hasNewChanges = trackChanges(store, compilationId)
    // Makes the next steps read the new files of the compilation.
    await AssetsManager.destroyPublicationAssetState(compilationId)
    await store.dispatch('CompilationsStore/actualizeCompilation', { compilationId })
    await store.dispatch('CompilationsStore/updateCompilation', { compilationId })
    await store.dispatch('CompilationsStore/initAudioLinks', compilationId)
    // The user can still edit during the last steps, which can take a while, for example if the compilation is
    // downloaded.
    if (hasNewChanges()) await store.dispatch('CompilationsStore/saveMetaData', { compilationId })
  },
  /** Discards the user's changes. After a failed save, this also stops the retries. */
  async cancelEdit(store: Store, compilationId: string): Promise<void> {
    savedChanges.discard(compilationId)
    store.commit('CompilationsStore/setIsEditMode', false)
  },
  /** Loads the saved metadata again, and updates the text and narration from the items in the store. */
  async actualizeCompilation(store: Store, { compilationId }: { compilationId: string }): Promise<void> {
    await store.dispatch('CompilationsStore/readMeta', compilationId)
    if (!isCompilationOpen(store, compilationId)) return
    const { compilations, selections, rawAlignment } = store.state
    store.commit('CompilationsStore/setModifiedAt', compilations[compilationId]?.modifiedAt)
    store.commit('CompilationsStore/setContent', { selections })
    store.commit('CompilationsStore/setAlignmentIndex', rawAlignment)
  },
}
