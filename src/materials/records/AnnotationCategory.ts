import { markRaw } from 'vue'
import type { FieldTimes } from '@/data/documents/fieldTimes'
import { createFluentBuilder, type FluentBuilder } from '@/materials/records/createFluentBuilder'

export const MAX_CATEGORY_NAME_LENGTH = 20
/** Every underline is stored with this name. */
export const CATEGORY_UNDERLINE = 'pencilUnderline'

/** The fields of a new category. They come from a stored record, a preset, or another category. */
export interface CategorySource {
  id?: number
  label?: string
  name?: string
  underline?: string | boolean
  color?: string
  nightColor?: string
  version?: number
  isDefault?: boolean
  isDeleted?: boolean
  modifiedAt?: number
  fieldTimes?: FieldTimes
}

/** The colour or underline of annotations, with its name. */
export class AnnotationCategory {
  /** The presets have the ids 1 to 5. */
  readonly id: number
  /** The message key with the name of a preset. Otherwise, the same as `name`, or empty. */
  readonly label: string
  readonly name: string
  /** `CATEGORY_UNDERLINE` if the text is underlined. Otherwise, it has a background in the category's colour. */
  readonly underline?: string | boolean
  /** For all themes except the night theme, such as "#fefe3c". */
  readonly color: string
  readonly nightColor: string
  /** Increases with each change by the user. */
  readonly version: number
  /**
   * Always false, even for the preset that only editors can use: `buildCategoryList` has already left it out for other
   * users. The field is part of the stored form.
   */
  readonly editorOnly: boolean = false
  /** Whether the category is a preset, not one that the user has created. */
  readonly isDefault: boolean
  readonly isDeleted: boolean
  readonly modifiedAt: number
  readonly fieldTimes?: FieldTimes

  constructor(source: CategorySource & { id: number }) {
    this.id = source.id
    this.label = source.label ?? ''
    this.name = (source.name ?? '').slice(0, MAX_CATEGORY_NAME_LENGTH)
    this.underline = source.underline ? CATEGORY_UNDERLINE : source.underline
    this.color = source.color ?? ''
    this.nightColor = source.nightColor ?? this.color
    this.version = source.version ?? 1
    this.isDefault = source.isDefault ?? false
    this.isDeleted = source.isDeleted ?? false
    this.modifiedAt = source.modifiedAt ?? Date.now()
    this.fieldTimes = source.fieldTimes
  }

  /** Returns all fields. `createRawMaterial` returns only those that are stored. */
  toJSON(): object {
    return { ...this }
  }

  /** Returns the form that is stored and sent. */
  createRawMaterial(): RawCategory {
    const { isDefault, id, color, editorOnly, name, nightColor } = this
    const shared = { isDefault, id, color, editorOnly, name, nightColor }
    // Presets need no other fields, because `buildCategoryList` ignores their stored records and creates them again.
    if (isDefault) return shared
    const { underline = false, version, modifiedAt, isDeleted, fieldTimes } = this
    return { ...shared, underline, version, modifiedAt, isDeleted, ...(fieldTimes && { fieldTimes }) }
  }
}

// The store replaces a changed category, so Vue does not have to observe its fields. All instances inherit this
// mark from the prototype.
markRaw(AnnotationCategory.prototype)

export type RawCategory = Pick<
  AnnotationCategory,
  'isDefault' | 'id' | 'color' | 'editorOnly' | 'name' | 'nightColor'
> &
  Partial<Pick<AnnotationCategory, 'underline' | 'version' | 'modifiedAt' | 'isDeleted' | 'fieldTimes'>>

const setters = {
  setLabel: (label: string) => ({ label }),
  setName: (name: string) => ({ name }),
  setUnderline: (underline: string | boolean | undefined) => ({ underline }),
  setColor: (color: string) => ({ color }),
  setVersion: (version: number) => ({ version }),
  setNightColor: (nightColor: string | undefined) => ({ nightColor }),
  setId: (id: number) => ({ id }),
  setDefault: (isDefault: boolean) => ({ isDefault }),
  setModifiedAt: (modifiedAt: number) => ({ modifiedAt }),
  setIsDeleted: (isDeleted: boolean) => ({ isDeleted }),
}

export const createCategoryBuilder = (): FluentBuilder<typeof setters, AnnotationCategory> =>
  createFluentBuilder(setters, (fields) => new AnnotationCategory(fields as CategorySource & { id: number }))
