import { localize } from '@/i18n/LocalizationService'
import type { AnnotationCategory } from '@/materials/records/AnnotationCategory'

/** Returns the name that the user sees. Only the names of presets are translated. */
export const getCategoryTitle = (category: Partial<AnnotationCategory> | undefined): string =>
  (category?.isDefault && localize(category.label ?? '')) || category?.name || ''
