import type { PublicationStatus } from '@/core/constants/publications/PublicationStatuses'
import type { PublicationTypes } from '@/core/constants/publications/PublicationTypes'

/** Beside its type an item has the fields of that type alone. */
export interface StoredSyllabusItem {
  id: string
  type: string
  bookId?: string
  studyGuideId?: string
  name?: string
  author?: string
  title?: string
  description?: string
  text?: string
}

/** A study course that editors compose, as the server keeps it. */
export interface StoredSyllabus {
  id: string
  type: typeof PublicationTypes.SYLLABUS
  name: string
  /** Of whoever made it. */
  author: string
  userId: string
  /** That of the interface in which it was made. */
  language: string
  description: string
  /** In ms. */
  readingTime: number
  /** With one decimal. */
  difficulty: string
  publicationStatus: PublicationStatus
  createdAt: number
  modifiedAt: number
  items: StoredSyllabusItem[]
}
