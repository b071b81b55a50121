import { difference, isEqual, omit, pickBy } from 'es-toolkit'
import { isSection, type SectionItem } from '@/compilations/items/CompilationEntry'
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

/** What a save has to bring into the documents. */
interface Edit {
  ids: readonly string[]
  /** What is in none of both lists was added elsewhere meanwhile. */
  initialIds: readonly string[]
  sections: readonly SectionItem[]
  /** Only what was changed here. */
  meta: MetaFields
  /** It was opened as one that everybody is shown. */
  isForEverybody: boolean
}

const readMeta = (meta: CompilationMeta | null): MetaFields => ({
  title: meta?.name.trim(),
  description: meta?.description,
  coverFileName: meta?.coverFileName,
})

export function describeEdit({ meta, editContext }: CompilationsState): Edit {
  const { selections, initialIds } = editContext
  const initial = readMeta(meta)
  return {
    ids: selections.map(({ _id }) => _id),
    initialIds,
    sections: selections.filter(isSection),
    meta: pickBy(readMeta(editContext.meta), (value, field) => value !== initial[field]),
    isForEverybody: editContext.compilation?.default ?? false,
  }
}

/** Whether Cancel would take anything away. */
export function isEdited(state: CompilationsState): boolean {
  const { ids, initialIds, sections, meta } = describeEdit(state)
  const isSectionNew = ({ clientSortId, edited }: SectionItem): boolean => Boolean(clientSortId || edited)
  return !isEqual(ids, initialIds) || sections.some(isSectionNew) || Object.keys(meta).length > 0
}

/**
 * One after the other. Only the documents: the list takes their ids when it is saved, so that a save which fails
 * before that has changed nothing that anybody sees.
 */
async function storeSections(compilationId: string, sections: readonly SectionItem[]): Promise<void> {
  for (const section of sections) {
    if (!section.clientSortId && !section.edited) continue
    const selectionData = { ...omit(section, ['clientSortId', 'edited']), compilationId }
    await compilationRequests.persistSelection({ compilationId, selectionData })
  }
}

/**
 * The edited order, with what came from elsewhere behind the item that it followed there, and without what was taken
 * out here or there.
 */
const joinEditedIds = (
  { ids, initialIds }: Edit,
  { items, removedItems = [] }: CompilationDocument,
): string[] => mergeKeys(difference(ids, removedItems), difference(items, difference(initialIds, ids)))

/** With its excerpts: those of whoever shows it may go. Its link stays theirs, too: this one gets another. */
async function takeOver(compilationId: string): Promise<CompilationDocument> {
  const shown = await loadCompilation(compilationId)
  const compilation = { ...omit(shown, ['default', 'sharingUrl', 'sharingId']), isShared: true }
  const selections = await loadCompilationItems(shown.items)
  return compilationRequests.persistCompilation({ compilation, selections })
}

/**
 * Fails when the compilation was deleted elsewhere. Asked for it by its id, the server may answer with the one that it
 * shows to everybody; only who has opened that one gets a copy.
 */
async function readOwn(compilationId: string, isForEverybody = false): Promise<CompilationDocument> {
  const own = (await loadAllCompilations()).find(({ _id }) => _id === compilationId)
  if (own) return own
  if (isForEverybody) return takeOver(compilationId)
  throw Object.assign(new Error(`${compilationId} was deleted`), { type: ErrorTypes.EMPTY_DATA })
}

/**
 * Whoever has signed in since he opened what everybody is shown may have a copy of it: the same excerpts, under ids of
 * their own. What he has taken out of his copy stays out, unless he has just typed it.
 */
async function turnToCopy(edit: Edit, { items, isShared }: CompilationDocument): Promise<Edit> {
  if (!isShared || edit.initialIds.some((id) => items.includes(id))) return edit
  const typed = edit.sections.flatMap(({ _id, edited }) => (edited ? _id : []))
  const own = await loadCompilationItems(items)
  const ownIds = new Map<string, string[]>()
  for (const { _id, title, content } of await loadCompilationItems(edit.initialIds)) {
    const index = own.findIndex((item) => item.title === title && item.content === content)
    if (index >= 0)
      ownIds.set(
        _id,
        own.splice(index, 1).map((item) => item._id),
      )
    else if (!typed.includes(_id)) ownIds.set(_id, [])
  }
  const turn = (id: string): string[] => ownIds.get(id) ?? [id]
  return {
    ...edit,
    ids: edit.ids.flatMap(turn),
    initialIds: edit.initialIds.flatMap(turn),
    sections: edit.sections.flatMap((section) => turn(section._id).map((_id) => ({ ...section, _id }))),
  }
}

async function store(compilationId: string, shownEdit: Edit): Promise<void> {
  const edit = await turnToCopy(shownEdit, await readOwn(compilationId, shownEdit.isForEverybody))
  await storeSections(compilationId, edit.sections)
  const compilation = await readOwn(compilationId)
  const { items: knownItems } = compilation
  const items = joinEditedIds(edit, compilation)
  const counts = summarizeCompilation(await loadCompilationItems(items))
  const stored = await compilationRequests.persistCompilation({
    compilation: { ...compilation, ...edit.meta, ...counts, items },
    knownItems,
  })
  // Another device has added something meanwhile: it is not counted yet.
  if (stored.items.length > items.length) await store(compilationId, edit)
}

/** By compilation. The stored list is read before each write, so there is nothing to load beforehand. */
export const savedEdits = createSavedSet<Edit | null>({
  load: async () => null,
  save: async (compilationId, edit) => {
    if (edit) await store(compilationId, edit)
  },
  merge: (_stored, edit) => edit,
  callerShowsErrors: true,
})
