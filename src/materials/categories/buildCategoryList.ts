import { AppModes, type AppMode } from '@/core/constants/application/AppModes'
import { LookupCategoryNames } from '@/core/constants/materials/LookupCategoryNames'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import { AnnotationCategory, type CategorySource } from '@/materials/records/AnnotationCategory'
import { getDefaultCategories, isPresetId } from '@/materials/records/PresetCategories'

type CustomCategory = CategorySource & { id: number }

/**
 * The night colours of the dictionary popup's categories, by name. Old records of these categories have no night
 * colour, or the same as for the day.
 */
const lookupNightColors: Record<string, string | undefined> = {
  [LookupCategoryNames.DEFINITION_CATEGORY_NAME]: '#9a3741',
  [LookupCategoryNames.EXPLORE_CATEGORY_NAME]: '#9a3741',
  [LookupCategoryNames.TRANSLATOR_CATEGORY_NAME]: '#3d4c80',
}

const isCustom = (category: StoredMaterial): category is StoredMaterial & CustomCategory =>
  Boolean(category.id) && !category.isDefault && !isPresetId(category.id)

const findNightColor = ({ name = '', color, nightColor = color }: CustomCategory): string | undefined =>
  nightColor === color ? (lookupNightColors[name] ?? color) : nightColor

const createCustomCategory = (source: CustomCategory): AnnotationCategory =>
  new AnnotationCategory({
    ...source,
    nightColor: findNightColor(source),
    label: source.name,
    isDefault: false,
  })

const createPresets = (appMode: AppMode): AnnotationCategory[] =>
  getDefaultCategories()
    .filter(({ editorOnly }) => !editorOnly || appMode === AppModes.EDITOR)
    .map((preset) => new AnnotationCategory({ ...preset, label: `Annotations.type.${preset.name}` }))

/**
 * Creates the user's own categories and the presets.
 * @param categoryOrder The ids of the categories that come first, in their order.
 */
export function buildCategoryList(
  stored: StoredMaterial[],
  appMode: AppMode,
  categoryOrder: number[] = [],
): AnnotationCategory[] {
  const getPosition = ({ id }: AnnotationCategory): number => {
    const index = categoryOrder.indexOf(id)
    // The other categories come last, sorted by id, because this number is larger than any index.
    return index < 0 ? 10000 * id : index
  }
  const all = [...stored.filter(isCustom).map(createCustomCategory), ...createPresets(appMode)]
  return categoryOrder.length ? all.sort((one, other) => getPosition(one) - getPosition(other)) : all
}
