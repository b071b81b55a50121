import { markRaw } from 'vue'
import { ErrorTypes } from '@/core/constants/application/ErrorTypes'
import { MaterialTypes } from '@/core/constants/materials/MaterialTypes'
import { uuid } from '@/core/utilities/identifiers'
import type { FieldTimes } from '@/data/documents/fieldTimes'
import { findMarks, measureTop } from '@/materials/records/annotationMarks'
import { createFluentBuilder, type FluentBuilder } from '@/materials/records/createFluentBuilder'
import type { HighlightData } from '@/materials/records/HighlightData'
import type { HighlightedQuote } from '@/materials/records/HighlightedQuote'
import type { NoteHashtag } from '@/materials/records/NoteHashtagMaterial'
import { createRawAnnotation, type RawAnnotation } from '@/materials/records/RawAnnotation'
import { toInTextLocator } from '@/materials/records/toInTextLocator'
import { InTextLocator } from '@/reader/text/LocatorModel'

/** The fields of a new annotation. They come from a stored record, a builder, or another annotation. */
export interface AnnotationSource {
  id?: string
  userId?: string
  studyGuideId?: string
  start?: InTextLocator | string
  end?: InTextLocator | string
  paragraphId?: string
  blockId?: string
  categoryId?: number
  category?: number
  /** The name of `category` in old records. */
  tag?: number
  note?: string
  createdAt?: number
  modifiedAt?: number
  studyGuide?: boolean
  isDeleted?: boolean
  noteHashtags?: NoteHashtag[]
  fieldTimes?: FieldTimes
}

/**
 * A coloured or underlined passage in one paragraph, with or without a note. `createRawMaterial` returns what is
 * stored.
 *
 * Some fields always have their default value at present: the name, label and colour of the category, the position
 * (`top` and `initialTop`), `quote`, `chapter` and `annClass`.
 */
export class AnnotationMaterial {
  readonly id: string
  readonly publicationId: string
  readonly type = MaterialTypes.ANNOTATION
  readonly userId: string
  readonly studyGuideId?: string
  start: InTextLocator
  end: InTextLocator
  readonly paragraphId: string
  readonly blockId: string
  /** The id of the annotation's own category. */
  categoryId?: number
  /** The id of the category in which the annotation is shown: the default one while its own category is missing. */
  category: number
  categoryLabel = ''
  categoryName = ''
  categoryColor = ''
  /** The text of the note, as markup. */
  note: string
  quote = ''
  highlightedQuote: Partial<HighlightedQuote> | '' = ''
  createdAt: number
  modifiedAt: number
  readonly studyGuide: boolean
  /** Deleted annotations stay in the stored list. Otherwise, another device would add them again. */
  isDeleted: boolean
  /** Always false, like `isSelected` and `isStackable`. */
  isHidden = false
  isSelected = false
  isStackable = false
  initialTop: number | undefined = 0
  top: number | undefined = 0
  dir = 'ltr'
  chapter = ''
  annClass = ''
  readonly noteHashtags: NoteHashtag[]
  readonly fieldTimes?: FieldTimes

  constructor(source: AnnotationSource, publicationId = '') {
    this.id = source.id ?? uuid()
    this.publicationId = publicationId
    this.userId = source.userId ?? ''
    this.studyGuideId = source.studyGuideId
    this.start = toInTextLocator(source.start)
    this.end = toInTextLocator(source.end)
    this.paragraphId = source.paragraphId || this.start.prefixedParagraphId
    this.blockId = source.blockId || this.start.prefixedParagraphId
    this.categoryId = source.categoryId ?? source.category
    // 1 is the id of the default category.
    this.category = source.category ?? source.tag ?? 1
    this.note = source.note ?? ''
    this.createdAt = source.createdAt ?? Date.now()
    this.modifiedAt = source.modifiedAt ?? Date.now()
    this.studyGuide = source.studyGuide ?? false
    this.isDeleted = source.isDeleted ?? false
    this.noteHashtags = source.noteHashtags ?? []
    this.fieldTimes = source.fieldTimes
  }

  /** Returns a copy for a list, which can set its `highlightedQuote` without changing the annotation in the store. */
  createAnnotationView(publicationId: string): AnnotationMaterial {
    return new AnnotationMaterial(this, publicationId)
  }

  createRawMaterial(): RawAnnotation {
    return createRawAnnotation(this)
  }

  getHighlightData(): HighlightData {
    return { prefix: 'ann', readerClass: 'nota-annotation-reader', idAttribute: 'data-annotation-id' }
  }

  // The application does not use the methods below at present.

  /** Sets the quote, the text direction and the position, which are read from the annotation's marks in the text. */
  initAnnotation(container: ParentNode): void {
    const marks = findMarks(container, this.id)
    const top = measureTop(marks)
    if (top === undefined) {
      const error = new Error(`The marks of the annotation ${this.id} are missing`)
      throw Object.assign(error, { type: ErrorTypes.ANNOTATION_RANGE_ERROR })
    }
    this.quote = marks.map(({ textContent }) => textContent).join('')
    this.dir = marks[0]?.closest('.item-wrapper')?.getAttribute('dir') ?? 'ltr'
    this.initialTop = this.top = top
  }

  /** Measures the position again after the layout of the text has changed. */
  reinitTopOffset(container: ParentNode): void {
    this.initialTop = this.top = measureTop(findMarks(container, this.id))
  }

  /** Moves the annotation to the same offsets in another paragraph. */
  reinitLocatorPoints(paragraphId: string): void {
    this.start = new InTextLocator(paragraphId, this.start.logicalCharOffset)
    this.end = new InTextLocator(paragraphId, this.end.logicalCharOffset)
  }

  changeNote(note: string): this {
    return Object.assign(this, { note })
  }

  changeCategory(id: number): this {
    return Object.assign(this, { categoryId: id, category: id })
  }

  changeCategoryColor(categoryColor: string): this {
    return Object.assign(this, { categoryColor })
  }

  changeCategoryLabel(categoryLabel: string): this {
    return Object.assign(this, { categoryLabel })
  }

  changeCategoryName(categoryName: string): this {
    return Object.assign(this, { categoryName })
  }

  changeCreationTime(createdAt: number): this {
    return Object.assign(this, { createdAt })
  }

  changeModificationTime(modifiedAt: number): this {
    return Object.assign(this, { modifiedAt })
  }

  markAsDeleted(): void {
    this.isDeleted = true
  }
}

// A book can have thousands of annotations. The stores replace them, so Vue does not have to observe their fields. All
// instances inherit this mark from the prototype.
markRaw(AnnotationMaterial.prototype)

const setters = {
  setStart: (start: InTextLocator) => ({ start }),
  setEnd: (end: InTextLocator) => ({ end }),
  setCategory: (category: number | undefined) => ({ category }),
  setBlockId: (blockId: string) => ({ blockId }),
  setNote: (note: string | undefined) => ({ note }),
  setCreatedAt: (createdAt: number | null | undefined) => ({ createdAt: createdAt ?? undefined }),
  setModifiedAt: (modifiedAt: number | null | undefined) => ({ modifiedAt: modifiedAt ?? undefined }),
  setId: (id: string | null | undefined) => ({ id: id ?? undefined }),
  setStudyGuide: (studyGuide: boolean | undefined) => ({ studyGuide }),
  setIsDeleted: (isDeleted: boolean) => ({ isDeleted }),
  setNoteHashtags: (noteHashtags: NoteHashtag[] | undefined) => ({ noteHashtags }),
}

export const createAnnotationBuilder = (): FluentBuilder<typeof setters, AnnotationMaterial> =>
  createFluentBuilder(setters, (fields: AnnotationSource) => new AnnotationMaterial(fields))
