import { markRaw } from 'vue'
import type { ExcerptOrSection } from '@/compilations/items/ExcerptOrSection'
import { buildParagraphItems } from '@/compilations/items/convertSelectionToBookItem'
import {
  createAlignmentIndexMap,
  type RawAlignmentEntry,
  recomposeAlignment,
} from '@/compilations/items/itemAlignment'
import type { CompilationDocument } from '@/data/documents/UserDocuments'
import { createCompilationMeta } from '@/library/records/createCompilationMeta'
import type { CompilationMeta } from '@/library/records/PublicationMeta'
import type { ParagraphItem } from '@/reader/publication/ContentIndexEntry'
import { createLookup } from '@/reader/publication/createLookup'
import type { AlignmentIndexEntry, ParagraphAlignment } from '@/reader/publication/ParagraphAlignment'

/** The items of a compilation, and what is derived from them. Immutable: each change creates new lists. */
export interface CompilationText {
  /** All items in their order, including sections. */
  selections: readonly ExcerptOrSection[]
  /** The items as paragraphs for the reader. */
  content: ParagraphItem[]
  /** The word times of all excerpts with audio, in the form in which they are stored. */
  rawAlignment: readonly RawAlignmentEntry[]
  /** The narrated paragraphs by id. */
  alignmentIndexMap: Record<string, AlignmentIndexEntry>
}

/** A copy of the open compilation, which the user changes in edit mode. */
export interface EditContext extends CompilationText {
  meta: CompilationMeta | null
  /** The stored document. It is only needed to know whether this is a default compilation. */
  compilation: CompilationDocument | null
  /** The ids of all items when edit mode was switched on. */
  initialIds: readonly string[]
  /** The ids of all items that edit mode has shown since then, even those that the user has removed again. */
  shownIds: readonly string[]
}

export interface CompilationsState extends CompilationText {
  isEditMode: boolean
  /** The public link of the compilation that was shared last. */
  sharingUrl: string
  /** Always "none". For a book, this field says how much of the text is loaded. Compilations are loaded as a whole. */
  dataState: 'none'
  /** Word times by paragraph id. */
  alignment: Record<string, ParagraphAlignment>
  /** The URLs of the audio files by paragraph id. */
  audioLinks: Record<string, string>
  /** The paragraphs in `content` by id. */
  contentIndex: Record<string, ParagraphItem>
  meta: CompilationMeta | null
  /** The loaded compilations by id. */
  compilations: Record<string, CompilationDocument>
  editContext: EditContext
}

/** Returns the metadata from the document of a compilation, in which the cover can be `null`. */
export const createMeta = (compilation: CompilationDocument): CompilationMeta =>
  createCompilationMeta({ ...compilation, coverFileName: compilation.coverFileName ?? undefined })

/** `markRaw` saves the time that Vue would need to track each item. The lists never change. */
export const createCompilationText = (selections: readonly ExcerptOrSection[] = []): CompilationText => {
  const rawAlignment = recomposeAlignment(selections)
  return {
    selections: markRaw(selections),
    content: markRaw(buildParagraphItems(selections)),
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

/** Returns the paragraphs that the reader shows for these items. */
export function createContentState(
  selections: readonly ExcerptOrSection[] = [],
): Pick<CompilationsState, 'content' | 'contentIndex'> {
  const content = buildParagraphItems(selections)
  return {
    content: markRaw(content),
    contentIndex: markRaw(createLookup(content.map((paragraph) => [paragraph.id, paragraph]))),
  }
}

const createEditContext = (): EditContext => ({
  ...createCompilationText(),
  meta: null,
  compilation: null,
  initialIds: [],
  shownIds: [],
})

/** The initial values of the fields that `reinitCompilationItem` resets. */
export const createResettableState = (): Omit<
  CompilationsState,
  'isEditMode' | 'selections' | 'sharingUrl'
> => ({
  dataState: 'none',
  ...createAudioState(),
  ...createContentState(),
  meta: null,
  compilations: createLookup(),
  editContext: createEditContext(),
})

export const createCompilationsState = (): CompilationsState => ({
  ...createResettableState(),
  isEditMode: false,
  selections: [],
  sharingUrl: '',
})
