/*
 * Converts an annotation, or the fields collected by a builder, to a plain record. The two text
 * positions are serialized, missing ids, types and times get defaults, and other fields such as
 * the note are copied even if they are undefined. `fieldTimes` is the exception: its key appears
 * only if there is a value.
 */
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { uuid } from '@/core/utilities/identifiers'
import type { FieldTimes } from '@/data/documents/fieldTimes'
import { createFluentBuilder, type FluentBuilder } from '@/materials/records/createFluentBuilder'
import type { NoteHashtag } from '@/materials/records/NoteHashtagMaterial'
import type { InTextLocator } from '@/reader/text/LocatorModel'

interface Source {
  id?: string
  type?: string
  createdAt?: number
  modifiedAt?: number
  blockId?: string
  /**
   * Both positions are required, because `serialize` is called on them without a check. The
   * builder's fields are only cast to this type, so building before `setStart` and `setEnd` were
   * called throws an error.
   */
  start: InTextLocator
  end: InTextLocator
  category?: number
  /**
   * Takes the value of `category` if it is missing. The builder sets only `category`, so
   * `setCategory(3)` gives a record with 3 in both fields.
   */
  categoryId?: number
  note?: string
  studyGuide?: boolean
  isDeleted?: boolean
  noteHashtags?: NoteHashtag[]
  fieldTimes?: FieldTimes
}

/** Returns an annotation in the form that is stored and sent. */
export const createRawAnnotation = (source: Source) => ({
  id: source.id ?? uuid(),
  type: source.type ?? MaterialTypes.ANNOTATION,
  createdAt: source.createdAt ?? Date.now(),
  modifiedAt: source.modifiedAt ?? Date.now(),
  blockId: source.blockId,
  start: source.start.serialize(),
  end: source.end.serialize(),
  category: source.category,
  categoryId: source.categoryId ?? source.category,
  note: source.note,
  studyGuide: source.studyGuide,
  isDeleted: source.isDeleted,
  noteHashtags: source.noteHashtags ?? [],
  ...(source.fieldTimes && { fieldTimes: source.fieldTimes }),
})

export type RawAnnotation = ReturnType<typeof createRawAnnotation>

// For `RawMaterialsFactory`. The application itself calls `createRawMaterial` of an annotation.
const setters = {
  setStart: (start: InTextLocator) => ({ start }),
  setEnd: (end: InTextLocator) => ({ end }),
  setCategory: (category: number) => ({ category }),
  setBlockId: (blockId: string) => ({ blockId }),
  setNote: (note: string) => ({ note }),
  setCreatedAt: (createdAt: number) => ({ createdAt }),
  setModifiedAt: (modifiedAt: number) => ({ modifiedAt }),
  setId: (id: string) => ({ id }),
  setStudyGuide: (studyGuide: boolean) => ({ studyGuide }),
}

export const createRawAnnotationBuilder = (): FluentBuilder<typeof setters, RawAnnotation> =>
  createFluentBuilder(setters, (fields) => createRawAnnotation(fields as Source))
