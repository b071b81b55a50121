import type { ReadStore } from '@/core/readerStore'
import { findShownCategory } from '@/materials/categories/findShownCategory'
import type { Mark } from '@/materials/marks/markParagraph'
import { getRange } from '@/materials/marks/MaterialHighlighter'
import type { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'

export interface ParagraphPlace {
  bookId: string
  blockId: string
  paraId: string
}

function getLength({ material }: Mark): number {
  const { startLocator, endLocator } = getRange(material)
  return endLocator.logicalCharOffset - startLocator.logicalCharOffset
}

/** The annotations of a paragraph, in the order of its text. */
export function collectAnnotations(
  { getters }: ReadStore,
  { bookId, blockId, paraId }: ParagraphPlace,
): AnnotationMaterial[] {
  const blocks = getters['AnnotationsStore/getAllPublicationAnnotation'](bookId)
  return (blocks[blockId] ?? blocks[paraId] ?? []).filter(({ isDeleted }) => !isDeleted)
}

/** The marks of a paragraph: short ones above long ones, so that none is hidden. */
export function collectMarks(store: ReadStore, place: ParagraphPlace): Mark[] {
  const { getters } = store
  const annotations = collectAnnotations(store, place)
  const bookmarks = getters['BookmarkStore/getBookmarksByBlockId'](place)
  if (!annotations.length && !bookmarks.length) return []
  const getClass = (category: number): string =>
    getters['CategoriesStore/getAnnClassByCategoryId'](findShownCategory(store, category)?.id ?? category)
  return [
    ...bookmarks.map((material) => ({ material, categoryClass: material.categoryClass })),
    ...annotations.map((material) => ({ material, categoryClass: getClass(material.category) })),
  ].sort((one, other) => getLength(other) - getLength(one))
}
