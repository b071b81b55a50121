import { markRaw } from 'vue'
import { createFieldAccessors } from '@/core/createFieldAccessors'
import { getLogger } from '@/core/logging/Logger'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import {
  type AnnotationsState,
  createAnnotationsState,
  createNoteEditorData,
} from '@/materials/annotations/AnnotationsState'
import { indexToAddAnnotation } from '@/materials/marks/groupByBlock'
import { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import { indexById } from '@/materials/saving/materialsToSave'
import { createLookup } from '@/reader/publication/createLookup'

interface BookAnnotation {
  annotation: AnnotationMaterial
  bookId: string
}

const logger = getLogger('AnnotationsStore')
const { write } = createFieldAccessors<AnnotationsState>()

const copyAsDeleted = (annotation: AnnotationMaterial): AnnotationMaterial =>
  new AnnotationMaterial({ ...annotation, isDeleted: true, modifiedAt: getTimeAfter(annotation.modifiedAt) })

/**
 * Mutations of `AnnotationsStore`. They replace a changed annotation by a new object, because Vue does not track its
 * fields. They also remove it from `unchangedMaterials`. Otherwise, the old version would be saved again.
 */
export const annotationMutations = {
  /**
   * Remembers the stored records. Those that do not change are saved again exactly as they are, even if this version of
   * the application cannot show them.
   */
  keepStoredAnnotations(
    { unchangedMaterials }: AnnotationsState,
    { stored, bookId }: { stored: StoredMaterial[]; bookId: string },
  ): void {
    unchangedMaterials[bookId] = markRaw(indexById(stored))
  },
  setAnnotations(
    { annotations }: AnnotationsState,
    {
      blockId,
      blockAnnotations,
      bookId,
    }: { blockId: string; blockAnnotations: AnnotationMaterial[]; bookId: string },
  ): void {
    const blocks = (annotations[bookId] ??= createLookup())
    blocks[blockId] = [...blockAnnotations]
  },
  addAnnotation(
    { annotations, unchangedMaterials }: AnnotationsState,
    { annotation, bookId }: BookAnnotation,
  ): void {
    const blocks = (annotations[bookId] ??= createLookup())
    const list = blocks[annotation.blockId] ?? []
    const index = indexToAddAnnotation(list, annotation, ({ start }) => start.logicalCharOffset)
    blocks[annotation.blockId] = list.toSpliced(index, 0, annotation)
    unchangedMaterials[bookId]?.delete(annotation.id)
  },
  /**
   * Replaces the annotation with the same id. `annIndex` is its index in the block, if the caller knows it. No caller
   * passes it at present. The index 0 counts as unknown, so the annotation is found by its id.
   */
  changeAnnotation(
    { annotations, unchangedMaterials }: AnnotationsState,
    { annotation, bookId, annIndex }: BookAnnotation & { annIndex?: number },
  ): void {
    const blocks = annotations[bookId]
    const list = blocks?.[annotation.blockId] ?? []
    const index = annIndex || list.findIndex(({ id }) => id === annotation.id)
    if (!blocks || !list[index]) return
    blocks[annotation.blockId] = list.with(index, annotation)
    unchangedMaterials[bookId]?.delete(annotation.id)
  },
  /** Only marks the annotation as deleted. If it were removed, another device that still has it would restore it. */
  deleteAnnotationProcess(
    { annotations, unchangedMaterials }: AnnotationsState,
    { annotation, bookId }: BookAnnotation,
  ): void {
    const blocks = annotations[bookId]
    const list = blocks?.[annotation.blockId] ?? []
    const existing = list.find(({ id }) => id === annotation.id)
    if (!blocks || !existing) {
      logger.warn(`Trying to delete not existing annotation. Id: ${annotation.id}`)
      return
    }
    blocks[annotation.blockId] = list.with(list.indexOf(existing), copyAsDeleted(existing))
    unchangedMaterials[bookId]?.delete(annotation.id)
  },
  /** Like `deleteAnnotationProcess`, but for all annotations of a block. */
  deleteAllAnnotationProcess(
    { annotations, unchangedMaterials }: AnnotationsState,
    { blockId, bookId }: { blockId: string; bookId: string },
  ): void {
    const blocks = annotations[bookId]
    if (!blocks?.[blockId]) return
    blocks[blockId] = blocks[blockId].map((annotation) => {
      if (annotation.isDeleted) return annotation
      unchangedMaterials[bookId]?.delete(annotation.id)
      return copyAsDeleted(annotation)
    })
  },
  /** Does not change the state. The margin subscribes to it, to highlight the notes at the spoken word. */
  selectActiveAnnotation(
    _state: AnnotationsState,
    _active: { annIds: string[]; targetParaId: string },
  ): void {},
  setPlayingAnnId: write('playingAnnId'),
  clearStore(state: AnnotationsState): void {
    Object.assign(state, createAnnotationsState())
  },
  setActiveAnnIds: write('activeChipsData'),
  changeEditingAnnotationData: write('editingAnnotationData'),
  clearEditingAnnotationData(state: AnnotationsState): void {
    state.editingAnnotationData = createNoteEditorData()
  },
  changeEditingAnnotationShowCommentIcon: write('editingAnnotationShowCommentIcon'),
  changeEditingAnnotationShowTagIcon: write('editingAnnotationShowTagIcon'),
}
