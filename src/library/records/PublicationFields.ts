import type { AuthorEntry, TocEntry } from '@/assets/BookMetaFile'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { PublicationStatus } from '@/core/constants/publications/PublicationStatuses'
import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import type { VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'
import type { RelatedStudyGuide } from '@/library/records/RelatedStudyGuides'

/** What catalogue records of every kind can carry; a kind lacks what it has no use for. */
export interface PublicationFields {
  id: string
  type: PublicationType
  assetsSource?: AssetSource
  isContentDownloaded?: boolean
  isAudioDownloaded?: boolean
  audio?: boolean
  slug?: string
  name?: string
  author?: string
  authorList?: AuthorEntry[]
  category?: string
  /** The book's own category while `category` names a row such as "recent". */
  bookCategory?: string
  /** From the names of the cover files to their stored files. */
  cover?: Record<string, string>
  /** The collection that holds the book. */
  collection?: string | null
  date?: string | number
  difficulty?: number
  yrnId?: string
  /** A code such as "en". */
  language?: string
  level?: string
  /** In ms. */
  readingTime?: number
  wordsCount?: number
  description?: string
  shortDescription?: string
  genres?: string[]
  version?: string
  weight?: number
  toc?: TocEntry[]
  publish?: { version?: { value?: string } }
  relatedStudyGuides?: RelatedStudyGuide[]
  accessStatus?: VisibilityStatus
  defaultStudyGuideId?: string
  currentStudyGuideId?: string
  lastReadingTime?: number
  items?: unknown[]

  // Compilations
  title?: string
  default?: boolean
  isShared?: boolean
  /** The link at which everybody can read it. */
  sharingUrl?: string
  coverFileName?: string
  createdAt?: number | string
  modifiedAt?: number
  selectionsCount?: number
  map?: unknown

  // Study guides, syllabi and library sets
  publicationStatus?: PublicationStatus
  status?: string
  statusModifiedAt?: number | string
  isOriginal?: boolean
  copyId?: string
  originalId?: string
  studyGuideCopyId?: string
  publicationIds?: string[]
  userId?: string
  userIds?: string[]
  authorId?: string
  authors?: unknown
  bookId?: string
  bookSize?: number
  bookVocabularyLevel?: number | string
  bitRate?: number
  coverFile?: string
  exercises?: unknown
  fileName?: string
  hasThumbnail?: boolean
  matches?: unknown
  mediaSize?: number
  mimetype?: string
  originalFileName?: string
  paraCount?: number
  paragraphsNumber?: number
  personal?: boolean
  progress?: number
  publicationType?: string
  readingDuration?: number
  readingProgress?: number
  sourceURL?: string
  tableOfContents?: unknown
  totalCharacters?: number
  wordsPerMinute?: number

  // Study courses
  classId?: string
  classType?: string
  allowDiscussions?: boolean
  allowSkipBooks?: boolean
  expectedDailyWork?: number
  expectedDuration?: number
  joinEndDate?: number | string
  publicationId?: string
  registeredAt?: number | string
  scheduledAt?: number | string
  students?: unknown[] | number
  studyWeekDays?: unknown
  teachers?: unknown[]
}

/** A catalogue entry as the server sends it and as the tables on the device keep it. */
export interface RawPublication extends Partial<Omit<PublicationFields, 'author'>> {
  _id?: string
  author?: string | string[]
  author_list?: AuthorEntry[]
}

/** From the language, or "common", to its entries. */
export type PublicationsData = Record<string, RawPublication[]>
