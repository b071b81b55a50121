import { omit, union } from 'es-toolkit'
import { markRaw } from 'vue'
import {
  type ExcerptOrSection,
  isExcerpt,
  isSection,
  type SectionItem,
} from '@/compilations/items/ExcerptOrSection'
import { moveItem } from '@/compilations/items/moveItems'
import { type CompilationsState, createCompilationText } from '@/compilations/store/CompilationsState'
import { estimateReadingTime } from '@/core/utilities/readingTime'
import type { CompilationMeta } from '@/library/records/PublicationMeta'
import { createLookup } from '@/reader/publication/createLookup'

type State = CompilationsState

const getIds = (items: readonly ExcerptOrSection[]): string[] => items.map(({ _id }) => _id)

/**
 * Replaces the edited items, and everything that is derived from them. If an item could not be moved, `items` is still
 * the same list, and nothing has to be done.
 */
const setEditedItems = ({ editContext }: State, items: readonly ExcerptOrSection[]): void => {
  if (items === editContext.selections) return
  const shownIds = markRaw(union(editContext.shownIds, getIds(items)))
  Object.assign(editContext, createCompilationText(items), { shownIds })
}

/** Replaces the object instead of changing it, because `trackChanges` notices only new objects. */
const updateMeta = ({ editContext }: State, changes: Partial<CompilationMeta>): void => {
  if (editContext.meta) editContext.meta = { ...editContext.meta, ...changes }
}

const createMoveMutation =
  (step: 1 | -1) =>
  (state: State, { selectionId }: { selectionId: string }): void =>
    setEditedItems(state, moveItem(state.editContext.selections, selectionId, step))

/** Removes the fields of a section that are only needed until it is saved. */
const removeUnsavedMarks = (item: ExcerptOrSection): ExcerptOrSection =>
  isSection(item) ? omit(item, ['clientSortId', 'edited']) : item

/** These mutations change only the edit context, until `applyEditContext` copies it to the open compilation. */
export const editMutations = {
  /**
   * Switches edit mode on or off. In both cases, replaces the edit context with a copy of the open compilation. This
   * discards all changes that `applyEditContext` has not copied to the compilation.
   */
  setIsEditMode(state: State, isEditMode: boolean): void {
    const { selections, content, rawAlignment, alignmentIndexMap, meta } = state
    const initialIds = markRaw(getIds(selections))
    state.editContext = {
      selections,
      content,
      rawAlignment,
      alignmentIndexMap,
      meta: meta && { ...meta },
      compilation: state.compilations[meta?.id ?? ''] ?? null,
      initialIds,
      shownIds: initialIds,
    }
    state.isEditMode = isEditMode
  },
  applyEditContext(state: State): void {
    const { meta, selections } = state.editContext
    const text = createCompilationText(selections.map(removeUnsavedMarks))
    const contentIndex = markRaw(createLookup(text.content.map((entry) => [entry.id, entry])))
    Object.assign(state, text, { contentIndex, meta: meta && { ...meta } })
  },

  updateMetaInfo(state: State, { title, description }: { title: string; description?: string }): void {
    updateMeta(state, { name: title, description: description ?? '' })
  },
  updateMetaInfoCover(state: State, coverFileName: string): void {
    updateMeta(state, { coverFileName })
  },

  addSection(state: State, section: SectionItem): void {
    setEditedItems(state, [section, ...state.editContext.selections])
  },
  /** Not used at present. */
  addSelectionToIndex(
    state: State,
    { selection, index }: { selection: ExcerptOrSection; index: number },
  ): void {
    setEditedItems(state, state.editContext.selections.toSpliced(index, 0, selection))
  },
  /** Also updates the metadata. Nothing else that the user can edit changes the number of words or the audio. */
  removeSelection(state: State, { selectionId }: { selectionId: string }): void {
    const { selections, meta } = state.editContext
    const removed = selections.find(({ _id }) => _id === selectionId)
    if (!removed) return
    const others = selections.filter((item) => item !== removed)
    setEditedItems(state, others)
    if (!meta || !isExcerpt(removed)) return
    const wordsCount = meta.wordsCount - removed.wordsCount
    updateMeta(state, {
      wordsCount,
      readingTime: Math.round(estimateReadingTime(wordsCount)),
      audio: meta.audio && others.some((item) => isExcerpt(item) && Boolean(item.audio)),
    })
  },
  moveSelectionUp: createMoveMutation(-1),
  moveSelectionDown: createMoveMutation(1),
  setEditedItems,
  updateSectionTitle(state: State, { sectionId, title }: { sectionId: string; title: string }): void {
    const { selections } = state.editContext
    const index = selections.findIndex(({ _id }) => _id === sectionId)
    const section = selections[index]
    if (isSection(section)) setEditedItems(state, selections.with(index, { ...section, title, edited: true }))
  },
}
