import { getCategoryStyle, getCategoryStyles } from '@/materials/marks/categoryStyles'
import { indexToAddAnnotation, initMaterialsByBlockId } from '@/materials/marks/groupByBlock'

/** Functions for the CSS of annotations, and for their order in the text. */
export const Annotation = {
  getCategoryStyle,
  getCategoryStyles,
  getGenericAnnotationClass: (): string => 'nota-annotation',
  getReaderAnnotationClass: (): string => 'nota-annotation-reader',
  initMaterialsByBlockId,
  indexToAddAnnotation,
}
