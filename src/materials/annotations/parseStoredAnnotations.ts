import { orderBy, uniq } from 'es-toolkit'
import type { AppMode } from '@/core/constants/application/AppModes'
import { getChangeTime } from '@/data/documents/mergeMaterials'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { AnnotationsByBlock } from '@/materials/annotations/AnnotationsState'
import { buildCategoryList } from '@/materials/categories/buildCategoryList'
import { initMaterialsByBlockId } from '@/materials/marks/groupByBlock'
import { AnnotationMaterial } from '@/materials/records/AnnotationMaterial'
import { type FindBlock, moveAnnotationToBlock } from '@/materials/records/blockFinder'
import { DEFAULT_CATEGORY_ID } from '@/materials/records/PresetCategories'

const readCategory = ({ category, tag }: StoredMaterial): unknown =>
  category || (typeof tag === 'number' ? tag : undefined)

/**
 * Stored annotations as they are shown. A note may arrive before its category does: until then it is shown
 * in the first one, while what is stored stays as it is.
 */
export function parseStoredAnnotations(
  annotations: StoredMaterial[],
  categories: StoredMaterial[],
  appMode: AppMode,
  findBlock: FindBlock,
): { blocks: AnnotationsByBlock; categoryOrder: number[] } {
  const known = new Set<unknown>(
    buildCategoryList(categories, appMode)
      .filter(({ isDeleted }) => !isDeleted)
      .map(({ id }) => id),
  )
  const shown = annotations.filter(readCategory).map((stored) => {
    const wanted = readCategory(stored)
    const category = known.has(wanted) ? (wanted as number) : DEFAULT_CATEGORY_ID
    const time = getChangeTime(stored) ?? 0
    const times = { createdAt: stored.createdAt ?? time, modifiedAt: time }
    return { ...stored, ...times, category, categoryId: stored.categoryId ?? wanted }
  })
  const byTime = orderBy(shown, ['modifiedAt'], ['desc'])
  const blocks = initMaterialsByBlockId(shown, AnnotationMaterial, (annotation) =>
    moveAnnotationToBlock(annotation, findBlock),
  )
  for (const list of Object.values(blocks)) {
    list.sort((one, other) => one.start.logicalCharOffset - other.start.logicalCharOffset)
  }
  return { blocks, categoryOrder: uniq(byTime.map(({ category }) => category)) }
}
