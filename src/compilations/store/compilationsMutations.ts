import { pickBy } from 'es-toolkit'
import { markRaw } from 'vue'
import { type ExcerptOrSection, isExcerpt } from '@/compilations/items/ExcerptOrSection'
import { buildParagraphItems } from '@/compilations/items/convertSelectionToBookItem'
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
import { createFieldAccessors } from '@/core/createFieldAccessors'
import type { CompilationDocument } from '@/data/documents/UserDocuments'
import { createLookup } from '@/reader/publication/createLookup'

type State = CompilationsState
type Items = { selections: readonly ExcerptOrSection[] }

const { write } = createFieldAccessors<State>()

/**
 * Mutations for the list of compilations and for the open one. Changes in edit mode are made by `editMutations`.
 *
 * The open compilation is stored twice: as items (`selections`), and as paragraphs for the reader (`content`). Of the
 * mutations here, only `setContent` replaces both. The others for items leave the paragraphs as they are. That is
 * enough, because users can only add excerpts while they read a book. When they open the compilation later, its items
 * are loaded again, and `setContent` replaces the paragraphs.
 *
 * The mutations whose names begin with `clean` empty one part of the open compilation before it is loaded again.
 * `reinitCompilationItem` resets nearly everything when the publication is closed.
 */
export const compilationsMutations = {
  /**
   * Resets the fields of `createResettableState`, except for `keptFields`. The items (`selections`) and `sharingUrl`
   * stay until they are replaced, or the user signs out.
   */
  reinitCompilationItem(state: State, keptFields: string[]): void {
    Object.assign(
      state,
      pickBy(createResettableState(), (_value, field) => !keptFields.includes(field)),
    )
  },
  cleanAudioState(state: State): void {
    Object.assign(state, createAudioState())
  },
  cleanContentState(state: State): void {
    Object.assign(state, createContentState())
  },
  cleanMetaState(state: State): void {
    state.meta = null
  },

  /** Also accepts the id in the field `id`, as in records of the catalogue. */
  setCompilation(state: State, compilation: CompilationDocument & { id?: string }): void {
    const { id = compilation._id, ...fields } = compilation
    state.compilations[id] = { ...fields, _id: id }
  },
  removeCompilation(state: State, compilationId: string): void {
    delete state.compilations[compilationId]
  },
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

  /** Replaces the items, and the paragraphs that the reader shows for them. */
  setContent(state: State, { selections }: Items): void {
    const content = buildParagraphItems(selections)
    state.selections = markRaw(selections)
    state.content = markRaw(content)
    state.contentIndex = markRaw(createLookup(content.map((entry) => [entry.id, entry])))
  },
  setSelection(state: State, { selections }: Partial<Items>): void {
    state.selections = markRaw(selections ?? [])
  },
  resetSelections(state: State): void {
    state.selections = []
  },
  /** Adds excerpts at the end. Ignores sections, because these can only be added in edit mode. */
  addSelections(state: State, { selections }: Items): void {
    state.selections = markRaw([...state.selections, ...selections.filter(isExcerpt)])
  },
  /** Like `addSelections`, but inserts the excerpts at this position among all items. */
  addSelectionsByPosition(state: State, { selections, position }: Items & { position: number }): void {
    state.selections = markRaw(state.selections.toSpliced(position, 0, ...selections.filter(isExcerpt)))
  },

  setAlignmentIndex(state: State, entries: readonly RawAlignmentEntry[]): void {
    state.rawAlignment = markRaw(entries)
    state.alignmentIndexMap = markRaw(createAlignmentIndexMap(entries))
    state.alignment = markRaw(createAlignmentMap(entries))
  },
  setAudioLinks(state: State, links: Readonly<Record<string, string>>): void {
    state.audioLinks = createLookup(Object.entries(links))
  },
  setUrlForSharing: write('sharingUrl'),
}
