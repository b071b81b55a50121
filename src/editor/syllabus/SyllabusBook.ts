import type { StoredSyllabusItem } from '@/editor/syllabus/StoredSyllabus'
import { SyllabusItem } from '@/editor/syllabus/SyllabusItem'
import type { PublicationRecord } from '@/library/records/PublicationRecord'

/** Finds a publication in the catalogue. */
export type FindPublication = (id: string) => PublicationRecord | null

/** A book in a syllabus, or a study guide with the details of its book. */
export class SyllabusBook extends SyllabusItem {
  readonly bookId: string
  readonly cover?: Record<string, string>
  readonly name: string
  readonly author: string
  /** Whether the title contains the author's name, so that it is not displayed again. At present, always false. */
  readonly isAuthorInTitle = false
  readonly category: string
  /** In ms. */
  readonly readingTime: number
  readonly difficulty?: number
  readonly description: string
  readonly studyGuideName?: string
  readonly studyGuideAuthor?: string

  constructor(stored: StoredSyllabusItem, findPublication: FindPublication) {
    super(stored)
    const { bookId = '', studyGuideId = '' } = stored
    const book = findPublication(bookId)
    const studyGuide = findPublication(studyGuideId)
    this.bookId = bookId
    this.cover = book?.cover
    this.name = book?.name ?? stored.name ?? ''
    this.author = book?.author ?? stored.author ?? ''
    this.category = book?.category ?? ''
    this.readingTime = book?.readingTime || 0
    this.difficulty = book?.difficulty
    this.description = book?.shortDescription ?? book?.description ?? ''
    this.studyGuideName = studyGuide?.name
    this.studyGuideAuthor = studyGuide?.author
  }

  /** Includes the name and author of the book, in case it is removed from the catalogue. */
  override toStored(): StoredSyllabusItem {
    const { name, author } = this
    return { ...this.stored, name, author }
  }
}
