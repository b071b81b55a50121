import { getCategoryStyle, getCategoryStyles } from '@/materials/marks/categoryStyles'
import { indexToAddAnnotation, initMaterialsByBlockId } from '@/materials/marks/groupByBlock'

/** The functions with which the stores sort annotations and bookmarks, and create the CSS of categories. */
export const Annotation = {
  getCategoryStyle,
  getCategoryStyles,
  /** Returns the beginning of the classes of categories, such as "nota-annotation-cat-31". */
  getGenericAnnotationClass: (): string => 'nota-annotation',
  /** Returns the class that all annotations have in the text. */
  getReaderAnnotationClass: (): string => 'nota-annotation-reader',
  initMaterialsByBlockId,
  indexToAddAnnotation,
}
