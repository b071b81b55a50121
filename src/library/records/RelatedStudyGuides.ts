import type { PublicationStatus } from '@/core/constants/publications/PublicationStatuses'

/** A study guide in the list of its book. */
export interface RelatedStudyGuide {
  id: string
  name: string
  author?: string
  readingTime?: number
  publicationStatus?: PublicationStatus
  exercises?: { numberEssays?: number; numberQuizzes?: number }
  notes?: readonly unknown[]
  comments?: readonly unknown[]
}

/** The study guides of each book, by book id. */
export type RelatedStudyGuidesMap = Record<string, RelatedStudyGuide[]>

/** The study guides of all books. The device stores them together, as one row. */
export class RelatedStudyGuides {
  readonly id: string
  readonly type = 'RELATED_STUDYGUIDES'
  readonly #guides: RelatedStudyGuidesMap

  constructor(id: string, guides: RelatedStudyGuidesMap) {
    this.id = id
    this.#guides = guides
  }

  getByBookId(bookId: string): RelatedStudyGuide[] | undefined {
    return Object.hasOwn(this.#guides, bookId) ? this.#guides[bookId] : undefined
  }

  toParsedJson(): { id: string } & Record<string, unknown> {
    return { id: this.id, type: this.type, ...this.#guides }
  }
}
