import type { PublicationStatus } from '@/core/constants/publications/PublicationStatuses'
import type { PublicationTypes } from '@/core/constants/publications/PublicationTypes'

/** An item of a syllabus. Its type determines which of the optional fields it has. */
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

/** A syllabus as the server stores it. */
export interface StoredSyllabus {
  id: string
  type: typeof PublicationTypes.SYLLABUS
  name: string
  /** The name of the user who created the syllabus. */
  author: string
  userId: string
  /** The language of the interface in which the syllabus was created. */
  language: string
  description: string
  /** In ms. */
  readingTime: number
  /** A number with one decimal place. */
  difficulty: string
  publicationStatus: PublicationStatus
  createdAt: number
  modifiedAt: number
  items: StoredSyllabusItem[]
}
