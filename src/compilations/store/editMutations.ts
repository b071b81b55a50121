import { omit } from 'es-toolkit'
import { markRaw } from 'vue'
import {
  type CompilationEntry,
  isExcerpt,
  isSection,
  type SectionItem,
} from '@/compilations/items/CompilationEntry'
import { moveItem } from '@/compilations/items/moveItems'
import { type CompilationsState, createText } from '@/compilations/store/CompilationsState'
import { estimateReadingTime } from '@/core/utilities/readingTime'
import type { CompilationMeta } from '@/library/records/PublicationMeta'
import { createLookup } from '@/reader/publication/createLookup'

type State = CompilationsState

const setItems = (state: State, items: readonly CompilationEntry[]): void => {
  if (items !== state.editContext.selections) Object.assign(state.editContext, createText(items))
}

const changeMeta = ({ editContext }: State, changes: Partial<CompilationMeta>): void => {
  if (editContext.meta) Object.assign(editContext.meta, changes)
}

const move =
  (step: 1 | -1) =>
  (state: State, { selectionId }: { selectionId: string }): void =>
    setItems(state, moveItem(state.editContext.selections, selectionId, step))

/** What was only needed until the section was stored. */
const asStored = (item: CompilationEntry): CompilationEntry =>
  isSection(item) ? omit(item, ['clientSortId', 'edited']) : item

/** They change the private copy of the open compilation; only `applyEditContext` brings it into the reader. */
export const editMutations = {
  setIsEditMode(state: State, isEditMode: boolean): void {
    const { selections, content, rawAlignment, alignmentIndexMap, meta } = state
    state.editContext = {
      selections,
      content,
      rawAlignment,
      alignmentIndexMap,
      meta: meta && { ...meta },
      compilation: state.compilations[meta?.id ?? ''] ?? null,
      initialIds: markRaw(selections.map(({ _id }) => _id)),
    }
    state.isEditMode = isEditMode
  },
  applyEditContext(state: State): void {
    const { meta, selections } = state.editContext
    const text = createText(selections.map(asStored))
    const contentIndex = markRaw(createLookup(text.content.map((entry) => [entry.id, entry])))
    Object.assign(state, text, { contentIndex, meta: meta && { ...meta } })
  },

  updateMetaInfo(state: State, { title, description }: { title: string; description?: string }): void {
    changeMeta(state, { name: title, description: description ?? '' })
  },
  updateMetaInfoCover(state: State, coverFileName: string): void {
    changeMeta(state, { coverFileName })
  },

  addSection(state: State, section: SectionItem): void {
    setItems(state, [section, ...state.editContext.selections])
  },
  addSelectionToIndex(
    state: State,
    { selection, index }: { selection: CompilationEntry; index: number },
  ): void {
    setItems(state, state.editContext.selections.toSpliced(index, 0, selection))
  },
  removeSelection(state: State, { selectionId }: { selectionId: string }): void {
    const { selections, meta } = state.editContext
    const removed = selections.find(({ _id }) => _id === selectionId)
    if (!removed) return
    const others = selections.filter((item) => item !== removed)
    setItems(state, others)
    if (!meta || !isExcerpt(removed)) return
    const wordsCount = meta.wordsCount - removed.wordsCount
    changeMeta(state, {
      wordsCount,
      readingTime: Math.round(estimateReadingTime(wordsCount)),
      audio: meta.audio && others.some((item) => isExcerpt(item) && Boolean(item.audio)),
    })
  },
  moveSelectionUp: move(-1),
  moveSelectionDown: move(1),
  setEditedItems: setItems,
  updateSectionTitle(state: State, { sectionId, title }: { sectionId: string; title: string }): void {
    const { selections } = state.editContext
    const position = selections.findIndex(({ _id }) => _id === sectionId)
    const section = selections[position]
    if (isSection(section)) setItems(state, selections.with(position, { ...section, title, edited: true }))
  },
}
