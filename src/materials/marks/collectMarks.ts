import type { ReadStore } from '@/core/store'
import type { Mark } from '@/materials/marks/markParagraph'
import { getRange } from '@/materials/marks/MaterialHighlighter'
import { DEFAULT_CATEGORY_ID } from '@/materials/records/PresetCategories'

export interface ParagraphPlace {
  bookId: string
  blockId: string
  paraId: string
}

function getLength({ material }: Mark): number {
  const { startLocator, endLocator } = getRange(material)
  return endLocator.logicalCharOffset - startLocator.logicalCharOffset
}

/** The marks of a paragraph: short ones above long ones, so that none is hidden. */
export function collectMarks({ getters }: ReadStore, { bookId, blockId, paraId }: ParagraphPlace): Mark[] {
  const blocks = getters['AnnotationsStore/getAllPublicationAnnotation'](bookId)
  const annotations = (blocks[blockId] ?? blocks[paraId] ?? []).filter(({ isDeleted }) => !isDeleted)
  const bookmarks = getters['BookmarkStore/getBookmarksByBlockId']({ bookId, blockId, paraId })
  if (!annotations.length && !bookmarks.length) return []
  const categories = getters['CategoriesStore/getCategories']
  const getClass = (category: number): string =>
    getters['CategoriesStore/getAnnClassByCategoryId'](
      categories.some(({ id }) => id === category) ? category : DEFAULT_CATEGORY_ID,
    )
  return [
    ...bookmarks.map((material) => ({ material, categoryClass: material.categoryClass })),
    ...annotations.map((material) => ({ material, categoryClass: getClass(material.category) })),
  ].sort((one, other) => getLength(other) - getLength(one))
}
