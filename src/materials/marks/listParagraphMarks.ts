import type { ReadStore } from '@/core/readerStore'
import { getShownCategoryId } from '@/materials/categories/findCategoryOrDefault'
import type { Mark } from '@/materials/marks/updateParagraphMarks'
import { getMaterialRange } from '@/materials/marks/MaterialHighlighter'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

export interface ParagraphIds {
  bookId: string
  blockId: string
  paraId: string
}

function getLength({ material }: Mark): number {
  const { startLocator, endLocator } = getMaterialRange(material)
  return endLocator.logicalCharOffset - startLocator.logicalCharOffset
}

/** Returns the annotations of a paragraph, in the order of the text. Leaves out deleted ones. */
export function listParagraphAnnotations(
  { getters }: ReadStore,
  { bookId, blockId, paraId }: ParagraphIds,
): AnnotationMaterial[] {
  const blocks = getters['AnnotationsStore/getAllPublicationAnnotation'](bookId)
  return (blocks[blockId] ?? blocks[paraId] ?? []).filter(({ isDeleted }) => !isDeleted)
}

/**
 * Returns the marks of a paragraph, the longest first. Later marks cover earlier ones, so this way no short mark is
 * hidden.
 */
export function listParagraphMarks(store: ReadStore, ids: ParagraphIds): Mark[] {
  const { getters } = store
  const annotations = listParagraphAnnotations(store, ids)
  const bookmarks = getters['BookmarkStore/getBookmarksByBlockId'](ids)
  if (!annotations.length && !bookmarks.length) return []
  const getClass = (category: number): string =>
    getters['CategoriesStore/getAnnClassByCategoryId'](getShownCategoryId(store, category))
  return [
    ...bookmarks.map((material) => ({ material, categoryClass: material.categoryClass })),
    ...annotations.map((material) => ({ material, categoryClass: getClass(material.category) })),
  ].sort((one, other) => getLength(other) - getLength(one))
}
