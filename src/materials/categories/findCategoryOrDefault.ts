import type { ReadStore } from '@/core/readerStore'
import type { AnnotationCategory } from '@/materials/records/AnnotationCategory'
import { DEFAULT_CATEGORY_ID } from '@/materials/records/PresetCategories'

/**
 * Returns the category in which an annotation is shown. This is the default category if its own is missing, for example
 * because it has not arrived from another device yet.
 */
export function findCategoryOrDefault({ getters }: ReadStore, id: number): AnnotationCategory | undefined {
  const categories = getters['CategoriesStore/getCategories']
  return (
    categories.find((category) => category.id === id) ??
    categories.find((category) => category.id === DEFAULT_CATEGORY_ID)
  )
}

/** Like `findCategoryOrDefault`, for getters that expect an id. */
export const getShownCategoryId = (store: ReadStore, id: number): number =>
  findCategoryOrDefault(store, id)?.id ?? id
