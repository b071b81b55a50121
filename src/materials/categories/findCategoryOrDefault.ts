import type { ReadStore } from '@/core/readerStore'
import type { AnnotationCategory } from '@/materials/records/AnnotationCategory'
import { DEFAULT_CATEGORY_ID } from '@/materials/records/PresetCategories'

/** The category as which an annotation is shown: the first one until its own has arrived. */
export function findCategoryOrDefault({ getters }: ReadStore, id: number): AnnotationCategory | undefined {
  const categories = getters['CategoriesStore/getCategories']
  return (
    categories.find((category) => category.id === id) ??
    categories.find((category) => category.id === DEFAULT_CATEGORY_ID)
  )
}
