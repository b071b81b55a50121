import { markRaw } from 'vue'
import type { CompilationEntry } from '@/compilations/items/CompilationEntry'
import { composeContent } from '@/compilations/items/convertSelectionToBookItem'
import {
  createAlignmentIndexMap,
  type RawAlignmentEntry,
  recomposeAlignment,
} from '@/compilations/items/itemAlignment'
import type { CompilationDocument } from '@/data/documents/UserDocuments'
import type { CompilationMeta } from '@/library/records/PublicationMeta'
import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'
import { createLookup } from '@/reader/publication/createLookup'
import type { AlignmentIndexEntry, ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'

/** Items in their order and what follows from it. None of it changes: each edit makes it anew. */
export interface CompilationText {
  selections: readonly CompilationEntry[]
  content: ParagraphItem[]
  rawAlignment: readonly RawAlignmentEntry[]
  alignmentIndexMap: Record<string, AlignmentIndexEntry>
}

/** What is changed until it is saved or dropped. */
export interface EditContext extends CompilationText {
  meta: CompilationMeta | null
  compilation: CompilationDocument | null
  /** The items that were there when the edit began. */
  initialIds: readonly string[]
}

export interface CompilationsState extends CompilationText {
  isEditMode: boolean
  sharingUrl: string
  dataState: 'none'
  alignment: Record<string, ParagraphAlignment>
  audioLinks: Record<string, string>
  contentIndex: Record<string, ParagraphItem>
  meta: CompilationMeta | null
  /** By id. */
  compilations: Record<string, CompilationDocument>
  editContext: EditContext
}

// Nothing of a list changes, so that watching each of its items would only cost time.
export const createText = (selections: readonly CompilationEntry[] = []): CompilationText => {
  const rawAlignment = recomposeAlignment(selections)
  return {
    selections: markRaw(selections),
    content: markRaw(composeContent(selections)),
    rawAlignment: markRaw(rawAlignment),
    alignmentIndexMap: markRaw(createAlignmentIndexMap(rawAlignment)),
  }
}

export const createAudioState = (): Pick<
  CompilationsState,
  'rawAlignment' | 'alignmentIndexMap' | 'alignment' | 'audioLinks'
> => ({
  rawAlignment: [],
  alignmentIndexMap: createLookup(),
  alignment: createLookup(),
  audioLinks: createLookup(),
})

export const createContentState = (): Pick<CompilationsState, 'content' | 'contentIndex'> => ({
  content: [],
  contentIndex: createLookup(),
})

const createEditContext = (): EditContext => ({
  ...createText(),
  meta: null,
  compilation: null,
  initialIds: [],
})

/** What is emptied when the reader is left. */
export const createOpenState = (): Omit<CompilationsState, 'isEditMode' | 'selections' | 'sharingUrl'> => ({
  dataState: 'none',
  ...createAudioState(),
  ...createContentState(),
  meta: null,
  compilations: createLookup(),
  editContext: createEditContext(),
})

export const createCompilationsState = (): CompilationsState => ({
  ...createOpenState(),
  isEditMode: false,
  selections: [],
  sharingUrl: '',
})
