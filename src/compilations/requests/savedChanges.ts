import { difference, isEqual, omit, pickBy } from 'es-toolkit'
import { isSection, type SectionItem } from '@/compilations/items/ExcerptOrSection'
import { compilationRequests } from '@/compilations/requests/compilationRequests'
import type { CompilationsState } from '@/compilations/store/CompilationsState'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { summarizeCompilation } from '@/data/documents/summarizeCompilation'
import { mergeKeys } from '@/data/documents/mergeLists'
import type { CompilationDocument } from '@/data/documents/UserDocuments'
import { loadAllCompilations, loadCompilation, loadCompilationItems } from '@/data/loadCompilation'
import { createSavedSet } from '@/data/savedSet'
import type { CompilationMeta } from '@/library/records/PublicationMeta'

type MetaFields = Pick<CompilationDocument, 'title' | 'description' | 'coverFileName'>

/** What the user has changed in edit mode. */
interface Changes {
  /** The items in their new order. */
  ids: readonly string[]
  /** The items before the edit. */
  initialIds: readonly string[]
  /**
   * All items that the user has seen during the edit. Those that are missing in `ids` were removed. An item that is not
   * in this list was added on another device.
   */
  shownIds: readonly string[]
  /** All sections, also those without changes. */
  sections: readonly SectionItem[]
  /** Only the fields that were changed. */
  meta: MetaFields
  /** Whether the user has opened a default compilation, which belongs to an administrator. */
  isDefault: boolean
}

const getMetaFields = (meta: CompilationMeta | null): MetaFields => ({
  title: meta?.name.trim(),
  description: meta?.description,
  coverFileName: meta?.coverFileName,
})

/** Compares the compilation in edit mode with its state before. */
export function getChanges({ meta, editContext }: CompilationsState): Changes {
  const { selections, initialIds, shownIds } = editContext
  const initialFields = getMetaFields(meta)
  return {
    ids: selections.map(({ _id }) => _id),
    initialIds,
    shownIds,
    sections: selections.filter(isSection),
    meta: pickBy(getMetaFields(editContext.meta), (value, field) => value !== initialFields[field]),
    isDefault: editContext.compilation?.default ?? false,
  }
}

const isUnsaved = ({ clientSortId, edited }: SectionItem): boolean => Boolean(clientSortId || edited)

export function hasChanges(state: CompilationsState): boolean {
  const { ids, initialIds, sections, meta } = getChanges(state)
  return !isEqual(ids, initialIds) || sections.some(isUnsaved) || Object.keys(meta).length > 0
}

/**
 * Saves the documents of new and renamed sections, one after another. New sections appear in the compilation only when
 * its list of items is saved, so none is added if saving fails before that.
 */
async function saveSections(compilationId: string, sections: readonly SectionItem[]): Promise<void> {
  for (const section of sections.filter(isUnsaved)) {
    const selectionData = { ...omit(section, ['clientSortId', 'edited']), compilationId }
    await compilationRequests.persistSelection({ compilationId, selectionData })
  }
}

/**
 * Returns the ids of all items in the edited order, without those that were removed here or on another device. An item
 * that was added on another device stays behind the item that precedes it there.
 *
 * For example, the user has changed the items a, b, c to c, a. Another device has saved a, x, b, c. The result is
 * c, a, x.
 */
function mergeItemIds(
  { ids, shownIds }: Changes,
  { items, removedItems = [] }: CompilationDocument,
): string[] {
  const removedHere = difference(shownIds, ids)
  return mergeKeys(difference(ids, removedItems), difference(items, removedHere))
}

/**
 * Saves a copy of a default compilation as the user's own. Its excerpts are copied too, because the administrator can
 * delete the original ones. The sharing link is not copied, because it would not show the user's changes.
 */
async function importDefaultCompilation(compilationId: string): Promise<CompilationDocument> {
  const original = await loadCompilation(compilationId)
  const compilation = { ...omit(original, ['default', 'sharingUrl', 'sharingId']), isShared: true }
  const selections = await loadCompilationItems(original.items)
  return compilationRequests.persistCompilation({ compilation, selections })
}

/**
 * Returns the user's own compilation. If there is none, imports the default compilation. If it is not a default one, it
 * was deleted on another device, and an error is thrown. `loadCompilation` cannot be used for this check: instead of a
 * deleted compilation, the server may return a default one with the same id.
 */
async function loadOwnCompilation(compilationId: string, isDefault = false): Promise<CompilationDocument> {
  const own = (await loadAllCompilations()).find(({ _id }) => _id === compilationId)
  if (own) return own
  if (isDefault) return importDefaultCompilation(compilationId)
  throw Object.assign(new Error(`${compilationId} was deleted`), { type: ErrorTypes.EMPTY_DATA })
}

/**
 * If the user has signed in after opening a default compilation, their account may already contain a copy of it, with
 * the same items under other ids. Returns the changes with the ids of that copy. Items that are missing in the copy
 * were removed by the user earlier, and stay removed unless the user has just renamed them.
 */
async function convertIdsToOwnCopy(
  changes: Changes,
  { items, isShared }: CompilationDocument,
): Promise<Changes> {
  const hasSameIds = changes.initialIds.some((id) => items.includes(id))
  if (!isShared || hasSameIds) return changes
  const renamedIds = changes.sections.filter(({ edited }) => edited).map(({ _id }) => _id)
  const ownItems = await loadCompilationItems(items)
  /** The id in the copy by the original id. The list is empty for a removed item. */
  const ownIds = new Map<string, string[]>()
  for (const { _id, title, content } of await loadCompilationItems(changes.initialIds)) {
    const index = ownItems.findIndex((item) => item.title === title && item.content === content)
    // Each item of the copy is matched only once, because a compilation can contain the same excerpt twice.
    const [match] = index < 0 ? [] : ownItems.splice(index, 1)
    if (match) ownIds.set(_id, [match._id])
    else if (!renamedIds.includes(_id)) ownIds.set(_id, [])
  }
  // New sections, and renamed ones that are missing in the copy, keep their ids. They are added to the copy.
  const toOwnIds = (id: string): string[] => ownIds.get(id) ?? [id]
  return {
    ...changes,
    ids: changes.ids.flatMap(toOwnIds),
    initialIds: changes.initialIds.flatMap(toOwnIds),
    shownIds: changes.shownIds.flatMap(toOwnIds),
    sections: changes.sections.flatMap((section) =>
      toOwnIds(section._id).map((_id) => ({ ...section, _id })),
    ),
  }
}

/**
 * Merges the changes with the stored compilation, which another device may have changed since the user has opened it,
 * and saves the result.
 */
async function saveChanges(compilationId: string, shownChanges: Changes): Promise<void> {
  const own = await loadOwnCompilation(compilationId, shownChanges.isDefault)
  const changes = await convertIdsToOwnCopy(shownChanges, own)
  await saveSections(compilationId, changes.sections)
  // Loaded again, because it can have changed while the sections were being saved.
  const compilation = await loadOwnCompilation(compilationId)
  const items = mergeItemIds(changes, compilation)
  const summary = summarizeCompilation(await loadCompilationItems(items))
  const saved = await compilationRequests.persistCompilation({
    compilation: { ...compilation, ...changes.meta, ...summary, items },
    knownItems: compilation.items,
  })
  // Another device has just added an item. The summary, for example the number of words, must include it too.
  if (saved.items.length > items.length) await saveChanges(compilationId, changes)
}

/** The user's changes by compilation id. `load` returns nothing, because each save merges them with what is stored. */
export const savedChanges = createSavedSet<Changes | null>({
  load: async () => null,
  save: async (compilationId, changes) => {
    if (changes) await saveChanges(compilationId, changes)
  },
  merge: (_stored, changes) => changes,
  callerShowsErrors: true,
})
