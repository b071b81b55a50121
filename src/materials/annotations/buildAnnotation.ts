import { isEqual } from 'es-toolkit'
import type { ReadStore } from '@/core/readerStore'
import { addFieldTimes } from '@/data/documents/fieldTimes'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { AnnotationMaterial, createAnnotationBuilder } from '@/materials/records/AnnotationMaterial'
import { getBlockId } from '@/materials/records/blockFinder'
import type { NoteHashtag } from '@/materials/records/NoteHashtagMaterial'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

/** The values of a new annotation, or of a changed one. */
export interface AnnotationValues {
  /** The annotation to change. Without it, a new one is created. */
  annotation?: AnnotationMaterial | null

  // The annotation keeps its own value if one of these is missing.
  locator?: InTextRangeLocator | null
  categoryId?: number

  // These always replace the values of the annotation, so callers must also pass those that have not changed. A missing
  // note deletes the note.
  note?: string
  noteHashtags?: NoteHashtag[]
  isDeleted?: boolean
}

const getHashtagNames = ({ noteHashtags }: AnnotationMaterial): string[] =>
  noteHashtags.map(({ name }) => name)

/**
 * Returns the id of the category that the user has chosen. `category` can be another one: while the chosen category is
 * missing, it is the default category.
 */
const getChosenCategoryId = ({ categoryId, category }: AnnotationMaterial): number => categoryId ?? category

/**
 * Returns a copy of `after` with the times at which its fields were changed. With these times, changes of different
 * fields on two devices can be merged.
 */
function copyWithFieldTimes(before: AnnotationMaterial, after: AnnotationMaterial): AnnotationMaterial {
  const isSameCategory = getChosenCategoryId(before) === getChosenCategoryId(after)
  const changedFields = [
    ...(before.note === after.note ? [] : ['note']),
    ...(isSameCategory ? [] : ['category', 'categoryId']),
    ...(isEqual(getHashtagNames(before), getHashtagNames(after)) ? [] : ['noteHashtags']),
  ]
  const fieldTimes = addFieldTimes(before.fieldTimes, changedFields, after.modifiedAt)
  return new AnnotationMaterial({ ...after, fieldTimes })
}

/** Returns a new annotation, or a changed copy of an existing one. Throws if its position in the book is unknown. */
export function buildAnnotation(store: ReadStore, values: AnnotationValues): AnnotationMaterial {
  const { annotation, locator, isDeleted = false } = values
  const start = locator?.startLocator ?? annotation?.start
  const end = locator?.endLocator ?? annotation?.end
  const blockId = annotation?.blockId || (start && getBlockId(store, start.prefixedParagraphId))
  if (!blockId || !start || !end) {
    throw new Error(`No blockId. Empty annotation blockId: ${blockId}, or not locator: ${locator}`)
  }
  const built = createAnnotationBuilder()
    .setId(annotation?.id)
    .setStart(start)
    .setEnd(end)
    .setBlockId(blockId)
    .setCreatedAt(annotation?.createdAt)
    .setModifiedAt(getTimeAfter(annotation?.modifiedAt))
    .setStudyGuide(annotation?.studyGuide)
    .setCategory(values.categoryId ?? (annotation ? getChosenCategoryId(annotation) : undefined))
    .setNote(values.note)
    .setIsDeleted(isDeleted)
    .setNoteHashtags(values.noteHashtags)
    .build()
  return annotation ? copyWithFieldTimes(annotation, built) : built
}
