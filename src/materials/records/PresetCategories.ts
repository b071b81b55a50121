import {
  DefaultAnnotationCategories,
  type DefaultAnnotationCategory,
} from '@/core/constants/materials/DefaultAnnotationCategories'
import { localize, translationKey } from '@/i18n/LocalizationService'
import { CATEGORY_UNDERLINE } from '@/materials/records/AnnotationCategory'

interface PresetRecord {
  id: number
  name: DefaultAnnotationCategory
  labelKey: string
  color: string
  nightColor: string
  /** Marks all presets. Categories of the user have the value false. */
  isDefault: true
  editorOnly: boolean
  /** Set for the presets that all users have. The application does not need it at present. */
  preset?: true
  /** Set for the category that an annotation has if the user has not selected another one. */
  defaultCategory?: true
  underline?: string
}

export type PresetCategory = Omit<PresetRecord, 'labelKey'> & { label: string }

const shared = { isDefault: true, preset: true, editorOnly: false } as const

const presets: PresetRecord[] = [
  {
    ...shared,
    id: 1,
    name: DefaultAnnotationCategories.IMPORTANT,
    labelKey: translationKey('Annotations.type.Important'),
    color: '#fefe3c',
    nightColor: '#8b640e',
    defaultCategory: true,
  },
  {
    ...shared,
    id: 2,
    name: DefaultAnnotationCategories.DATE_OR_NAME,
    labelKey: translationKey('Annotations.type.Date or name'),
    color: '#b9e7ff',
    nightColor: '#1f709a',
  },
  {
    ...shared,
    id: 3,
    name: DefaultAnnotationCategories.QUESTION,
    labelKey: translationKey('Annotations.type.Question'),
    color: '#b8e5cb',
    nightColor: '#366d40',
  },
  {
    ...shared,
    id: 4,
    name: DefaultAnnotationCategories.CRITICAL,
    labelKey: translationKey('Annotations.type.Critical'),
    color: '#ffd6e8',
    nightColor: '#8c3d60',
  },
  {
    id: 5,
    name: DefaultAnnotationCategories.VOCABULARY,
    labelKey: translationKey('Annotations.type.Vocabulary'),
    color: '#697fbe',
    nightColor: '#697fbe',
    isDefault: true,
    editorOnly: true,
    underline: CATEGORY_UNDERLINE,
  },
]

/** The id of the preset with `defaultCategory`. It is used for annotations whose own category does not exist. */
export const DEFAULT_CATEGORY_ID = 1

export const isPresetId = (id: unknown): boolean => presets.some((preset) => preset.id === id)

/** Returns the presets, with labels in the interface language. Includes the one that only editors have. */
export const getDefaultCategories = (): PresetCategory[] =>
  presets.map(({ labelKey, ...preset }) => ({ ...preset, label: localize(labelKey) }))
