import { AppModes, type AppMode } from '@/core/constants/application/AppModes'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import { dictionaryCategories } from '@/materials/categories/DictionaryCategories'
import { AnnotationCategory, type CategorySource } from '@/materials/records/AnnotationCategory'
import { getDefaultCategories, isPresetId } from '@/materials/records/PresetCategories'

type CustomCategory = CategorySource & { id: number }

/** Whether the user has created the category. Stored presets are ignored, because `createPresets` creates them. */
const isCustom = (category: StoredMaterial): category is StoredMaterial & CustomCategory =>
  Boolean(category.id) && !category.isDefault && !isPresetId(category.id)

/**
 * Returns the night colour of a category. Old records of the dictionary popup's categories have none, or the same
 * colour as for the day. They are found by their names, because their ids differ from those in `dictionaryCategories`.
 */
function findNightColor({ name, color, nightColor = color }: CustomCategory): string | undefined {
  if (nightColor !== color) return nightColor
  const dictionaryCategory = Object.values(dictionaryCategories).find((category) => category.name === name)
  return dictionaryCategory?.nightColor ?? color
}

const createCustomCategory = (source: CustomCategory): AnnotationCategory =>
  new AnnotationCategory({
    ...source,
    nightColor: findNightColor(source),
    label: source.name,
    isDefault: false,
  })

/**
 * Creates the presets that are available in this mode. Their labels are message keys, which `getCategoryTitle`
 * translates.
 */
const createPresets = (appMode: AppMode): AnnotationCategory[] =>
  getDefaultCategories()
    .filter(({ editorOnly }) => !editorOnly || appMode === AppModes.EDITOR)
    .map((preset) => new AnnotationCategory({ ...preset, label: `Annotations.type.${preset.name}` }))

/**
 * Creates the user's own categories and the presets.
 * @param categoryOrder The ids of the categories that come first, in their order. If it is empty, the user's own
 *   categories come before the presets.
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
