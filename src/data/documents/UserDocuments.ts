import type { StoredDocument } from '@/core/StoredDocument'
import type { FieldTimes } from '@/data/documents/fieldTimes'

/** A material, with the fields that it has in its store module. This layer reads only those that are listed here. */
export interface StoredMaterial {
  id: string | number
  createdAt?: number
  modifiedAt?: number
  fieldTimes?: FieldTimes
  [field: string]: unknown
}

/** The annotations of a publication. */
export interface UserNotesDocument extends StoredDocument {
  type: 'usernotes'
  /** `courseId` is the id of a study class, or false for the annotations that belong to no class. */
  content: { pubId: string; courseId: string | false }
  notes: StoredMaterial[]
  /** Always empty. */
  tags: unknown[]
}

/** The annotation categories of a publication or study class. */
export interface TagsDocument extends StoredDocument {
  type: 'tags'
  values: StoredMaterial[]
}

export interface BookmarksDocument extends StoredDocument {
  type: 'bookmarks'
  bookmarks: StoredMaterial[]
  createdAt: number
}

export interface NoteHashtagsDocument extends StoredDocument {
  type: 'notehashtags'
  noteHashtags: (StoredMaterial & { name: string })[]
  createdAt: number
}

export interface RecentItem {
  publicationId?: string
  lastOpenedAt: number
  publicationType: string
  studyGuideId?: string
  studyClassId?: string
  compilationId?: string
}

/** The publications that the user opened last. `studyCourse` contains syllabuses. */
export interface RecentBookDocument extends StoredDocument {
  type: 'RecentBook'
  userId: string
  books: RecentItem[]
  studyGuides: RecentItem[]
  studyCourse: RecentItem[]
  studyClass: RecentItem[]
  compilations: RecentItem[]
}

export interface FavouriteItem {
  id: string
  type: string
  addedAt: number
}

export interface FavouritePublicationsDocument extends StoredDocument {
  type: 'FavouritePublications'
  userId: string
  createdAt: number
  favouritePubsMap: Record<string, FavouriteItem>
  /** When each publication was removed. Without it, merging with another device would add the publication again. */
  removedAt?: Record<string, number>
}

export interface StoredProgressRange {
  /** For example "12.0.7" in one paragraph, or "12.0--13.7" across paragraphs. */
  range: string
  /** "audio" or "reading". */
  type: string
  /** An ISO date. */
  date: string
  wordsCount: number
  /** True after the user has reset the progress of the book. */
  ignore?: boolean
}

export interface BookProgressDocument extends StoredDocument {
  readingCurrentLocator: string
  audioCurrentLocator: string
  type: 'bookprogress'
  ranges: StoredProgressRange[]
  readingArea: string
  /** When the user went to this position. `modifiedAt` also changes when they only read on. */
  placeAt?: number
  /** How many words were read on each day. The keys are dates such as "24.03.01". */
  studyItemWordsCountByDates: Record<string, { wordsCount: number }>
  modifiedAt: number
}

export interface LibraryProgressEntry {
  readPercent: number
  completed: boolean
  totalWordsPerBook: number
  readWords: number
  startAt: number
  /** Null until the publication is completed. After that, the time when its progress was last saved. */
  endAt: number | null
  /** When the progress was reset. Older progress from another device must not return. */
  resetAt?: number
}

export interface LibraryProgressDocument extends StoredDocument {
  userId: string
  createdAt: number
  progressSummary: Record<string, LibraryProgressEntry>
  type: 'libraryProgress'
}

export interface ActivityDay {
  /** In minutes. 0 on days without a goal. */
  goal: number
  totalWords: number
  minutesRead: number
  /** "YYYY-MM-DD". The day begins at 04:00. */
  date: string
  achievedGoal: boolean
  publications: Record<string, { readWords: number; changedAt: number }>
  changedAt: number
}

export interface Achievement {
  /** In minutes. */
  totalRead: number
  /** The most minutes on a single day. */
  mostReading: number
  /** The most days in a row on which the goal was achieved. */
  bestStreak: number
  completedBooks: string[]
}

export interface WeekdayGoal {
  /** 0 is Sunday. */
  day: number
  /** In minutes. */
  goal: number
}

/** The user's daily reading goal. */
export interface GoalSettings {
  /** In minutes. */
  goal: number
  /** The days with a goal, sorted. */
  weekdays: WeekdayGoal[]
  changedAt: number
  /** Whether this is the default goal, not one that the user has set. Missing in old documents. */
  isDefault?: boolean
}

export interface UserActivityDocument extends StoredDocument {
  userId: string
  type: 'userActivity'
  activity: ActivityDay[]
  achievement: Achievement
  settings: GoalSettings
}

export interface CompilationDocument extends StoredDocument {
  type: 'Compilation'
  title?: string
  description?: string
  items: string[]
  /**
   * Ids of removed items. Without them, merging with another device would add the items again. If the user adds the
   * same excerpt again, it gets a new id.
   */
  removedItems?: string[]
  /** When the order of the items was last changed. */
  orderedAt?: number
  /** When `title`, `description`, `coverFileName` and `default` were last changed. */
  fieldTimes?: FieldTimes
  wordsCount: number
  selectionsCount: number
  slug: string
  audio?: boolean
  language: string
  createdAt: number
  default?: boolean
  coverFileName?: string | null
  /** Whether this is a copy of a compilation that another user (`authorId`) has shared. */
  isShared?: boolean
  authorId?: string
  /** When it was copied. If this equals `modifiedAt`, the user has not changed the copy. */
  takenAt?: number
  /** The public link. Missing if the compilation was never shared. */
  sharingUrl?: string
  /**
   * The id of the public copy, if the user shares a changed copy of another user's compilation. Otherwise it is
   * `_id`.
   */
  sharingId?: string
}

export interface CompilationItemDocument extends StoredDocument {
  type: 'Selection' | 'Section'
  compilationId: string
  createdAt: number
  wordsCount?: number
  audio?: unknown
  alignment?: unknown[]
  title?: string
  [content: string]: unknown
}

interface ClassTeacher {
  registeredAt: number
  modifiedAt: number
  active: boolean
  actions: { performedAt: number; actionType: string; comment: string }[]
}

/** Both statuses are values of `membershipStatus` in the configuration. */
interface ClassStudent {
  /** The decision of the student. */
  confirmationStatus?: string
  teacherConfirmationStatus?: string
}

export interface StudyClassDocument extends StoredDocument {
  type: 'StudyClass'
  classId: string
  publicationId: string
  publicationType: string
  registeredAt: number
  classType: string
  name: string
  description: string
  studyWeekDays: string[]
  allowDiscussions: boolean
  allowSkipBooks: boolean
  /** In ms. */
  expectedDuration: number
  /** In ms. */
  expectedDailyWork?: number
  /** The day on which the class begins, as midnight in UTC. `joinEndDate` has the same form. */
  scheduledAt?: number
  joinEndDate?: number
  teachers?: Record<string, ClassTeacher>
  students?: Record<string, ClassStudent>
  status: string
  messageComment?: string
  invalidPublicationFound?: boolean
}

export interface UserSettingsDocument extends StoredDocument {
  type: 'userSettings'
  /** The values by setting group and key. Contains only settings that are sent to the user's other devices. */
  userSettings: Record<string, Record<string, unknown>>
  /** When each setting was last changed, by setting group and key. */
  settingTimes?: Record<string, Record<string, number>>
  createdAt: number
}
