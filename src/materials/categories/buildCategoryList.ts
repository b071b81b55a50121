import { AppModes, type AppMode } from '@/core/constants/application/AppModes'
import { LookupCategoryNames } from '@/core/constants/materials/LookupCategoryNames'
import type { StoredMaterial } from '@/data/documents/UserDocuments'
import { AnnotationCategory, type CategorySource } from '@/materials/records/AnnotationCategory'
import { getDefaultCategories, isPresetId } from '@/materials/records/PresetCategories'

type OwnCategory = CategorySource & { id: number }

/** Before their night colours were chosen these were stored with those of the day, or with none. */
const nightColors: Record<string, string | undefined> = {
  [LookupCategoryNames.DEFINITION_CATEGORY_NAME]: '#9a3741',
  [LookupCategoryNames.EXPLORE_CATEGORY_NAME]: '#9a3741',
  [LookupCategoryNames.TRANSLATOR_CATEGORY_NAME]: '#3d4c80',
}

const isOwn = (category: StoredMaterial): category is StoredMaterial & OwnCategory =>
  Boolean(category.id) && !category.isDefault && !isPresetId(category.id)

const findNightColor = ({ name = '', color, nightColor = color }: OwnCategory): string | undefined =>
  nightColor === color ? (nightColors[name] ?? color) : nightColor

const createOwn = (source: OwnCategory): AnnotationCategory =>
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

/** The user's own categories and the presets, those used last first. */
export function buildCategoryList(
  stored: StoredMaterial[],
  appMode: AppMode,
  categoryOrder: number[] = [],
): AnnotationCategory[] {
  const place = ({ id }: AnnotationCategory): number => {
    const index = categoryOrder.indexOf(id)
    return index < 0 ? 10000 * id : index
  }
  const all = [...stored.filter(isOwn).map(createOwn), ...createPresets(appMode)]
  return categoryOrder.length ? all.sort((one, other) => place(one) - place(other)) : all
}
