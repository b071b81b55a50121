import type { ReadStore } from '@/core/readerStore'
import { getShownCategoryId } from '@/materials/categories/findCategoryOrDefault'
import { listParagraphAnnotations } from '@/materials/marks/listParagraphAnnotations'
import type { Mark } from '@/materials/marks/updateParagraphMarks'
import { getMaterialRange } from '@/materials/marks/getMaterialRange'

export interface ParagraphIds {
  bookId: string
  blockId: string
  paraId: string
}

function getLength({ material }: Mark): number {
  const { startLocator, endLocator } = getMaterialRange(material)
  return endLocator.logicalCharOffset - startLocator.logicalCharOffset
}

/**
 * Returns the marks of a paragraph, the longest first. Later marks cover earlier ones, so this way no short mark is
 * hidden.
 */
export function listParagraphMarks(store: ReadStore, ids: ParagraphIds): Mark[] {
  const { getters } = store
  const blocks = getters['AnnotationsStore/getAllPublicationAnnotation'](ids.bookId)
  const annotations = listParagraphAnnotations(blocks, ids.blockId, ids.paraId)
  const bookmarks = getters['BookmarkStore/getBookmarksByBlockId'](ids)
  if (!annotations.length && !bookmarks.length) return []
  const getClass = (category: number): string =>
    getters['CategoriesStore/getAnnClassByCategoryId'](getShownCategoryId(store, category))
  return [
    ...bookmarks.map((material) => ({ material, categoryClass: material.categoryClass })),
    ...annotations.map((material) => ({ material, categoryClass: getClass(material.category) })),
  ].sort((one, other) => getLength(other) - getLength(one))
}
