import { localize } from '@/i18n/LocalizationService'
import type { AnnotationCategory } from '@/materials/records/AnnotationCategory'

/** Only the presets have texts of ours; a name that somebody chose is shown as it is. */
export const getCategoryTitle = (category: Partial<AnnotationCategory> | undefined): string =>
  (category?.isDefault && localize(category.label ?? '')) || category?.name || ''
