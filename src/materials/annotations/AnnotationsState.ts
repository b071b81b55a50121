import type { AnnotationCategory } from '@/materials/records/AnnotationCategory'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import type { HighlightedQuote } from '@/materials/records/HighlightedQuote'
import type { NoteHashtag } from '@/materials/records/NoteHashtagMaterial'
import type { UnchangedMaterials } from '@/materials/saving/materialsToSave'
import { createLookup } from '@/reader/publication/createLookup'

/** Annotations by block id, each list in the order of the text, deleted ones included. */
export type AnnotationsByBlock = Record<string, AnnotationMaterial[]>

export interface ActiveChips {
  annIds: string[]
  /** The info popup was opened from the side panel. */
  openFromExtras: boolean
}

/** What the note editor works on; for an existing note also the fields of that annotation. */
export interface NoteEditorData extends Partial<Omit<AnnotationMaterial, 'category' | 'categoryId'>> {
  note: string
  noteHashtags: NoteHashtag[]
  categoryId: number | ''
  category: AnnotationCategory | Partial<AnnotationCategory> | ''
  highlightedQuote: Partial<HighlightedQuote>
}

export interface AnnotationsState {
  playingAnnId: string
  /** By book. */
  annotations: Record<string, AnnotationsByBlock>
  unchangedMaterials: Record<string, UnchangedMaterials>
  activeChipsData: Partial<ActiveChips>
  editingAnnotationData: NoteEditorData
  editingAnnotationShowCommentIcon: boolean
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
