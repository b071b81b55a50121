import type { StoredDocument } from '@/core/StoredDocument'
import type { FieldTimes } from '@/data/documents/fieldTimes'

/** Materials are stored as their stores send them; only these fields are read on the device. */
export interface StoredMaterial {
  id: string | number
  createdAt?: number
  modifiedAt?: number
  fieldTimes?: FieldTimes
  [field: string]: unknown
}

export interface UserNotesDocument extends StoredDocument {
  type: 'usernotes'
  content: { pubId: string; courseId: string | false }
  notes: StoredMaterial[]
  tags: unknown[]
}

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
  /** When each publication was taken out, so that no other device brings it back. */
  removedAt?: Record<string, number>
}

export interface StoredProgressRange {
  range: string
  type: string
  /** ISO text. */
  date: string
  wordsCount: number
  ignore?: boolean
}

export interface BookProgressDocument extends StoredDocument {
  readingCurrentLocator: string
  audioCurrentLocator: string
  type: 'bookprogress'
  ranges: StoredProgressRange[]
  readingArea: string
  /** When the reader went to that place; it is written again with all that he reads there. */
  placeAt?: number
  studyItemWordsCountByDates: Record<string, { wordsCount: number }>
  modifiedAt: number
}

export interface LibraryProgressEntry {
  readPercent: number
  completed: boolean
  totalWordsPerBook: number
  readWords: number
  startAt: number
  endAt: number | null
  /** What another device knows from before that counts no more. */
  resetAt?: number
}

export interface LibraryProgressDocument extends StoredDocument {
  userId: string
  createdAt: number
  progressSummary: Record<string, LibraryProgressEntry>
  type: 'libraryProgress'
}

export interface ActivityDay {
  goal: number
  totalWords: number
  minutesRead: number
  /** "YYYY-MM-DD" of a day that begins at 04:00. */
  date: string
  achievedGoal: boolean
  publications: Record<string, { readWords: number; changedAt: number }>
  changedAt: number
}

export interface Achievement {
  totalRead: number
  mostReading: number
  bestStreak: number
  completedBooks: string[]
}

export interface WeekdayGoal {
  /** 0 is Sunday. */
  day: number
  goal: number
}

export interface GoalSettings {
  goal: number
  weekdays: WeekdayGoal[]
  changedAt: number
  /** Nobody has chosen it. Old records do not say. */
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
  /** What was taken out: a device that still has it in its list does not bring it back. */
  removedItems?: string[]
  /** When items last changed places. */
  orderedAt?: number
  /** Of title, description, cover and default. */
  fieldTimes?: FieldTimes
  wordsCount: number
  selectionsCount: number
  slug: string
  audio?: boolean
  language: string
  createdAt: number
  default?: boolean
  coverFileName?: string | null
  /** Taken from what somebody else has shared, who is `authorId`. */
  isShared?: boolean
  authorId?: string
  /** When that was: nothing has changed since while it is `modifiedAt`. */
  takenAt?: number
  /** The link at which everybody can read it; without one it was never shared. */
  sharingUrl?: string
  /** Of the public copy, where it is not the document's own: that one belongs to the author. */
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

interface ClassStudent {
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
  expectedDuration: number
  /** In ms. */
  expectedDailyWork?: number
  /** Days, as midnight in UTC. */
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
  /** The synced keys of each setting group. */
  userSettings: Record<string, Record<string, unknown>>
  /** When each of them was last changed. */
  settingTimes?: Record<string, Record<string, number>>
  createdAt: number
}
