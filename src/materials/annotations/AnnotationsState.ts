import type { AnnotationCategory } from '@/materials/records/AnnotationCategory'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import type { HighlightedQuote } from '@/materials/records/HighlightedQuote'
import type { NoteHashtag } from '@/materials/records/NoteHashtagMaterial'
import type { UnchangedMaterials } from '@/materials/saving/materialsToSave'
import { createLookup } from '@/reader/publication/createLookup'

/** Annotations by block id. Each list is in the order of the text, and includes deleted annotations. */
export type AnnotationsByBlock = Record<string, AnnotationMaterial[]>

/** The annotations whose chips are highlighted. A chip is the small box that shows an annotation outside the text. */
export interface ActiveChips {
  annIds: string[]
  /** Whether the user has clicked a chip in the side panel. Then only that chip is highlighted, none in the margin. */
  openFromExtras: boolean
}

/** The data of the note editor. For an existing note, it also contains the fields of the annotation. */
export interface NoteEditorData extends Partial<Omit<AnnotationMaterial, 'category' | 'categoryId'>> {
  note: string
  noteHashtags: NoteHashtag[]
  categoryId: number | ''
  /**
   * The category itself. In an annotation, the field with this name contains only the id. Is an empty object if the
   * category does not exist, and "" until the editor has loaded it.
   */
  category: AnnotationCategory | Partial<AnnotationCategory> | ''
  highlightedQuote: Partial<HighlightedQuote>
}

export interface AnnotationsState {
  /** The annotation whose words are being played, or "". */
  playingAnnId: string
  /** By book id. */
  annotations: Record<string, AnnotationsByBlock>
  /**
   * The stored annotations that were not changed on this device, by book id. They are saved exactly as they were,
   * because they can contain fields of a newer version of the application.
   */
  unchangedMaterials: Record<string, UnchangedMaterials>
  activeChipsData: Partial<ActiveChips>
  editingAnnotationData: NoteEditorData
  /** Whether the note in the editor contains text. Its chip then shows an icon. */
  editingAnnotationShowCommentIcon: boolean
  /** Whether the note in the editor has hashtags. Its chip then shows an icon. */
  editingAnnotationShowTagIcon: boolean
}

export const createNoteEditorData = (): NoteEditorData => ({
  note: '',
  noteHashtags: [],
  categoryId: '',
  category: '',
  highlightedQuote: {},
})

export const createAnnotationsState = (): AnnotationsState => ({
  playingAnnId: '',
  annotations: createLookup(),
  unchangedMaterials: createLookup(),
  activeChipsData: { annIds: [], openFromExtras: false },
  editingAnnotationData: createNoteEditorData(),
  editingAnnotationShowCommentIcon: false,
  editingAnnotationShowTagIcon: false,
})
