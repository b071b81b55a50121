import { isEqual } from 'es-toolkit'
import type { ReadStore } from '@/core/readerStore'
import { addFieldTimes } from '@/data/documents/fieldTimes'
import { getTimeAfter } from '@/data/documents/getTimeAfter'
import { AnnotationMaterial, createAnnotationBuilder } from '@/materials/records/AnnotationMaterial'
import { getBlockId } from '@/materials/records/blockFinder'
import type { NoteHashtag } from '@/materials/records/NoteHashtagMaterial'
import type { InTextRangeLocator } from '@/reader/text/LocatorModel'

export interface AnnotationValues {
  /** The one that is changed; without it a new one is made. */
  annotation?: AnnotationMaterial | null
  locator?: InTextRangeLocator | null
  categoryId?: number
  note?: string
  noteHashtags?: NoteHashtag[]
  isDeleted?: boolean
}

const listTags = ({ noteHashtags }: AnnotationMaterial): string[] => noteHashtags.map(({ name }) => name)

/** One device may write the text while another one chooses the type. */
function withFieldTimes(before: AnnotationMaterial, after: AnnotationMaterial): AnnotationMaterial {
  const isSameType = (before.categoryId ?? before.category) === after.category
  const changed = [
    ...(before.note === after.note ? [] : ['note']),
    ...(isSameType ? [] : ['category', 'categoryId']),
    ...(isEqual(listTags(before), listTags(after)) ? [] : ['noteHashtags']),
  ]
  const fieldTimes = addFieldTimes(before.fieldTimes, changed, after.modifiedAt)
  return new AnnotationMaterial({ ...after, fieldTimes })
}

export function buildAnnotation(store: ReadStore, parts: AnnotationValues): AnnotationMaterial {
  const { annotation, locator, isDeleted = false } = parts
  const start = locator?.startLocator ?? annotation?.start
  const end = locator?.endLocator ?? annotation?.end
  const blockId = annotation?.blockId || (start && getBlockId(store, start.prefixedParagraphId))
  if (!blockId || !start || !end) {
    throw new Error(`No blockId. Empty annotation blockId: ${blockId}, or not locator: ${locator}`)
  }
  const composed = createAnnotationBuilder()
    .setId(annotation?.id)
    .setStart(start)
    .setEnd(end)
    .setBlockId(blockId)
    .setCreatedAt(annotation?.createdAt)
    .setModifiedAt(getTimeAfter(annotation?.modifiedAt))
    .setStudyGuide(annotation?.studyGuide)
    .setCategory(parts.categoryId ?? annotation?.categoryId ?? annotation?.category)
    .setNote(parts.note)
    .setIsDeleted(isDeleted)
    .setNoteHashtags(parts.noteHashtags)
    .build()
  return annotation ? withFieldTimes(annotation, composed) : composed
}
