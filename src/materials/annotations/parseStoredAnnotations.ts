import { orderBy, uniq } from 'es-toolkit'
import type { AppMode } from '@/core/constants/application/AppModes'
import { getChangeTime } from '@/data/documents/mergeMaterials'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { AnnotationsByBlock } from '@/materials/annotations/AnnotationsState'
import { buildCategoryList } from '@/materials/categories/buildCategoryList'
import { initMaterialsByBlockId } from '@/materials/marks/groupByBlock'
import { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import { type FindBlock, updateAnnotationPosition } from '@/materials/records/blockFinder'
import { DEFAULT_CATEGORY_ID } from '@/materials/records/PresetCategories'

/** Old records call the category "tag". */
const getStoredCategory = ({ category, tag }: StoredMaterial): unknown =>
  category || (typeof tag === 'number' ? tag : undefined)

/**
 * Returns the annotations of a book by block id, and the ids of their categories, the last used first. Leaves out
 * annotations without a category. An annotation whose category has not been replicated yet is shown in the default
 * category. The stored records do not change.
 */
export function parseStoredAnnotations(
  annotations: StoredMaterial[],
  categories: StoredMaterial[],
  appMode: AppMode,
  findBlock: FindBlock,
): { blocks: AnnotationsByBlock; categoryOrder: number[] } {
  const existingCategories = new Set<unknown>(
    buildCategoryList(categories, appMode)
      .filter(({ isDeleted }) => !isDeleted)
      .map(({ id }) => id),
  )
  const sources = annotations.filter(getStoredCategory).map((stored) => {
    const storedCategory = getStoredCategory(stored)
    const category = existingCategories.has(storedCategory) ? (storedCategory as number) : DEFAULT_CATEGORY_ID
    const modifiedAt = getChangeTime(stored) ?? 0
    const createdAt = stored.createdAt ?? modifiedAt
    // `category` is the category in which the annotation is shown, `categoryId` its own.
    return { ...stored, createdAt, modifiedAt, category, categoryId: stored.categoryId ?? storedCategory }
  })
  const newestFirst = orderBy(sources, ['modifiedAt'], ['desc'])
  const blocks = initMaterialsByBlockId(sources, AnnotationMaterial, (annotation) =>
    updateAnnotationPosition(annotation, findBlock),
  )
  for (const list of Object.values(blocks)) {
    list.sort((one, other) => one.start.logicalCharOffset - other.start.logicalCharOffset)
  }
  return { blocks, categoryOrder: uniq(newestFirst.map(({ category }) => category)) }
}
