import type { AnnotationCategory } from '@/materials/records/AnnotationCategory'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import type { HighlightedQuote } from '@/materials/records/HighlightedQuote'
import type { NoteHashtag } from '@/materials/records/NoteHashtagMaterial'
import type { UnchangedMaterials } from '@/materials/saving/materialsToSave'
import { createLookup } from '@/reader/publication/createLookup'

/** Annotations by block id, each list in the order of the text, deleted ones included. */
export type Blocks = Record<string, AnnotationMaterial[]>

export interface ActiveChips {
  annIds: string[]
  /** The info popup was opened from the side panel. */
  openFromExtras: boolean
}

/** What the note editor works on; for an existing note also the fields of that annotation. */
export interface EditingAnnotation extends Partial<Omit<AnnotationMaterial, 'category' | 'categoryId'>> {
  note: string
  noteHashtags: NoteHashtag[]
  categoryId: number | ''
  category: AnnotationCategory | Partial<AnnotationCategory> | ''
  highlightedQuote: Partial<HighlightedQuote>
}

export interface AnnotationsState {
  playingAnnId: string
  /** By book. */
  annotations: Record<string, Blocks>
  unchangedMaterials: Record<string, UnchangedMaterials>
  activeChipsData: Partial<ActiveChips>
  editingAnnotationData: EditingAnnotation
  editingAnnotationShowCommentIcon: boolean
  editingAnnotationShowTagIcon: boolean
}

export const createEditingAnnotation = (): EditingAnnotation => ({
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
  editingAnnotationData: createEditingAnnotation(),
  editingAnnotationShowCommentIcon: false,
  editingAnnotationShowTagIcon: false,
})
