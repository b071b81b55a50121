import { pickBy } from 'es-toolkit'
import { markRaw } from 'vue'
import { type ExcerptOrSection, isExcerpt } from '@/compilations/items/ExcerptOrSection'
import {
  createAlignmentMap,
  createAlignmentIndexMap,
  type RawAlignmentEntry,
} from '@/compilations/items/itemAlignment'
import {
  type CompilationsState,
  createAudioState,
  createContentState,
  createMeta,
  createResettableState,
} from '@/compilations/store/CompilationsState'
import type { CompilationDocument } from '@/data/documents/UserDocuments'
import { createLookup } from '@/reader/publication/createLookup'

type State = CompilationsState
type Items = { selections: readonly ExcerptOrSection[] }

/** Replaces the items of the open compilation, and the paragraphs that the reader shows for them. */
const setItems = (state: State, selections: readonly ExcerptOrSection[]): void => {
  Object.assign(state, { selections: markRaw(selections), ...createContentState(selections) })
}

/**
 * Mutations for the list of compilations and for the open one. In edit mode, `editMutations` change a copy of the open
 * one instead.
 */
export const compilationsMutations = {
  /** Also accepts the id in the field `id`, as in records of the catalogue. */
  setCompilation(state: State, compilation: CompilationDocument & { id?: string }): void {
    const { id = compilation._id, ...fields } = compilation
    state.compilations[id] = { ...fields, _id: id }
  },
  removeCompilation(state: State, compilationId: string): void {
    delete state.compilations[compilationId]
  },

  // The metadata of the open compilation.
  setMetaById(
    state: State,
    { meta, compilationId }: { meta: CompilationDocument; compilationId: string },
  ): void {
    state.meta = createMeta(meta)
    state.compilations[compilationId] = meta
  },
  setModifiedAt(state: State, modifiedAt?: number): void {
    if (state.meta) state.meta.modifiedAt = modifiedAt
  },
  setUrlForSharing(state: State, url: string): void {
    state.sharingUrl = url
  },

  // The items of the open compilation.
  setContent(state: State, { selections }: Items): void {
    setItems(state, selections)
  },
  /** Like `setContent`, but the list can be missing. */
  setSelection(state: State, { selections = [] }: Partial<Items>): void {
    setItems(state, selections)
  },
  resetSelections(state: State): void {
    setItems(state, [])
  },
  /** Adds excerpts at the end. Ignores sections, because these can only be added in edit mode. */
  addSelections(state: State, { selections }: Items): void {
    setItems(state, [...state.selections, ...selections.filter(isExcerpt)])
  },
  /** Like `addSelections`, but inserts the excerpts at this position among all items. */
  addSelectionsByPosition(state: State, { selections, position }: Items & { position: number }): void {
    setItems(state, state.selections.toSpliced(position, 0, ...selections.filter(isExcerpt)))
  },

  // The narration of the open compilation.
  setAlignmentIndex(state: State, entries: readonly RawAlignmentEntry[]): void {
    state.rawAlignment = markRaw(entries)
    state.alignmentIndexMap = markRaw(createAlignmentIndexMap(entries))
    state.alignment = markRaw(createAlignmentMap(entries))
  },
  setAudioLinks(state: State, links: Readonly<Record<string, string>>): void {
    state.audioLinks = createLookup(Object.entries(links))
  },

  // Before a part of the open compilation is loaded again, it is emptied.
  cleanMetaState(state: State): void {
    state.meta = null
  },
  cleanContentState(state: State): void {
    Object.assign(state, createContentState())
  },
  cleanAudioState(state: State): void {
    Object.assign(state, createAudioState())
  },
  /** Resets the fields of `createResettableState`, except for `keptFields`, when the compilation closes. */
  reinitCompilationItem(state: State, keptFields: string[]): void {
    const initialState = pickBy(createResettableState(), (_value, field) => !keptFields.includes(field))
    Object.assign(state, initialState)
  },
}
