import type { AuthorEntry, TocEntry } from '@/assets/BookMetaFile'
import type { AssetSource } from '@/core/constants/files/AssetSources'
import type { PublicationStatus } from '@/core/constants/publications/PublicationStatuses'
import type { PublicationType } from '@/core/constants/publications/PublicationTypes'
import type { VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'
import type { RelatedStudyGuide } from '@/library/records/RelatedStudyGuides'

/** All fields that a record of the catalogue can have. Each type of publication uses only some of them. */
export interface PublicationFields {
  id: string
  type: PublicationType
  /** Where the text is stored, for example "fs" (on the device) or "remote". */
  assetsSource?: AssetSource
  isContentDownloaded?: boolean
  isAudioDownloaded?: boolean
  /** Whether the publication is narrated. */
  audio?: boolean
  slug?: string
  name?: string
  author?: string
  authorList?: AuthorEntry[]
  category?: string
  /** The book's own category, if `category` contains a special one such as "recent". */
  bookCategory?: string
  /** The names under which the covers are stored, by file name, such as "cover_152x200.webp". */
  cover?: Record<string, string>
  /** The id of the collection that contains the book. */
  collection?: string | null
  /** The date of publication. */
  date?: string | number
  /** The book level, such as 7.5. */
  difficulty?: number
  /** The book's id in the system in which editors mark up its text. */
  yrnId?: string
  /** A code such as "en". */
  language?: string
  /** The reading level as a text from the server. The cards in the library show `difficulty` instead. */
  level?: string
  /** In ms. */
  readingTime?: number
  wordsCount?: number
  description?: string
  shortDescription?: string
  genres?: string[]
  version?: string
  /** Publications with a low weight come first. */
  weight?: number
  toc?: TocEntry[]
  /** The version of the text that has been published. */
  publish?: { version?: { value?: string } }
  relatedStudyGuides?: RelatedStudyGuide[]
  /** Determines who can see the publication. */
  accessStatus?: VisibilityStatus
  defaultStudyGuideId?: string
  currentStudyGuideId?: string
  /** In ms since the epoch. For books, it is only set to sort the recent ones. */
  lastReadingTime?: number
  /** For example, the books of a collection, or the excerpts and sections of a compilation. */
  items?: unknown[]

  // Compilations
  /** Replaces `name`, which compilations do not have. */
  title?: string
  /** Whether an administrator shows the compilation to all users. */
  default?: boolean
  /** True for the user's copy of a compilation that another user has shared. */
  isShared?: boolean
  /** The public link to a shared compilation. */
  sharingUrl?: string
  /** Replaces `cover`, which compilations do not have. */
  coverFileName?: string
  createdAt?: number | string
  modifiedAt?: number
  selectionsCount?: number
  map?: unknown

  // Study guides, syllabi and library sets
  publicationStatus?: PublicationStatus
  status?: string
  statusModifiedAt?: number | string
  /** False for a copy on which an editor works until the changes are transferred to the original. */
  isOriginal?: boolean
  /** The id of the copy of a library set on which an editor works. */
  copyId?: string
  /** In such a copy: the id of the original. */
  originalId?: string
  /** The id of the copy of a study guide on which an editor works. */
  studyGuideCopyId?: string
  /** The books of a library set. */
  publicationIds?: string[]
  /** The editor who has written a syllabus. */
  userId?: string
  /** The editors who have written a study guide. */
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

  // Study classes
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

/** A publication as the server sends it and as the tables on the device store it. */
export interface RawPublication extends Partial<Omit<PublicationFields, 'author'>> {
  _id?: string
  author?: string | string[]
  author_list?: AuthorEntry[]
}

/** Publications by language. Those without a language are in the list "common". */
export type PublicationsData = Record<string, RawPublication[]>
