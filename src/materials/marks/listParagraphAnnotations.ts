import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

/**
 * Returns the annotations of a paragraph, in the order of the text. Leaves out deleted ones.
 * @param blocks The annotations of a book by block id or, if that was unknown when they were created, by paragraph id.
 */
export const listParagraphAnnotations = (
  blocks: Record<string, AnnotationMaterial[]> | undefined,
  blockId: string,
  paraId: string,
): AnnotationMaterial[] => (blocks?.[blockId] ?? blocks?.[paraId] ?? []).filter(({ isDeleted }) => !isDeleted)
