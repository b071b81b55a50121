import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { StoredSyllabus } from '@/editor/syllabus/StoredSyllabus'
import type { RawPublication } from '@/library/records/PublicationFields'
import type { VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'
import type { PasswordHash } from '../sessions/passwords'

export interface AssessmentResult {
  /** Of the words, 1 to 14. */
  level: number
  /** 1 to 12, with the way to the next level behind the point; 12.9 is the top. */
  bookLevel: number
  masteryLevel: number
  completed: boolean
  completedMandatoryQuestions: boolean
  passedAt: number
}

export interface Account {
  /** A guest keeps this id when he registers. */
  id: string
  email: string
  name: string
  active: 'Approved' | 'Unknown'
  registeredAt: number
  modifiedAt: number
  editorRole: boolean
  adminRole: boolean
  studentRole: boolean
  courseTeacherRole: boolean
  deleteAfter: number
  photo: { fileHash?: string }
  password?: PasswordHash
  /** Names of the outside providers that the user signs in with. */
  providers: string[]
  suggestions?: string[]
  /** Of the vocabulary test, oldest first. */
  assessmentResults?: AssessmentResult[]
  /** The words of the vocabulary questions that this reader was given, those of the longest ago first. */
  givenWords?: string[]
  about?: { roles: string[]; ageRange: number[]; language: string }
  demographicData?: Record<string, unknown>
}

/** What a guest asked for; it counts once the address is confirmed by a link that was mailed to it. */
export interface Registration {
  id: string
  userId: string
  email: string
  name: string
  password: PasswordHash
  isConfirmed: boolean
}

export interface Session {
  runId: string
  sessionId: string
  userId: string
}

/** What a link in a mail confirms. */
export interface AccountTask {
  code: string
  taskType: string
  userId: string
  registrationId?: string
  createdAt: number
  /** A confirmed task allows one sign-in or one new password. */
  status: 'Open' | 'Confirmed' | 'Used'
}

export interface Upload {
  fileHash: string
  userId: string
  type: string
}

/** A question about a word, made by editors. */
export interface WordQuestion {
  _id: string
  word: string
  level: number | null
  question: string
  answer: string
  incorrectAnswers: string[]
}

/** The mails about a user's reading, each with its period. */
export interface EmailSubscription {
  userId: string
  recipients: { email: string; reportType: string }[]
  /** Of the reports to the user himself; nothing when he gets none. */
  own?: string
  news?: string
}

export interface StoredStudyGuide extends RawPublication {
  _id: string
  bookId: string
  userIds: string[]
}

export interface StoredLibrarySet extends RawPublication {
  id: string
  publicationIds: string[]
}

export interface Question {
  question: string
  answer: string
}

/** About an author, a genre or a book: texts by their fields, and the name of an uploaded picture. */
export interface DescriptionTexts {
  [field: string]: string | Question[] | undefined
  FAQ?: Question[]
  image?: string
}

/** An essay task, a quiz or a set of flashcards, as its user has sent it. */
export interface StoredExercise {
  _id: string
  [field: string]: unknown
}

/** What a user has put between the paragraphs of a book. */
export interface StudyMaterials {
  userId: string
  bookId: string
  /** Notes of paragraphs, deleted ones included. */
  comments: StoredMaterial[]
  essayTask: StoredExercise[]
  test: StoredExercise[]
}

/** Everything that the sample server remembers, apart from documents and uploaded files. */
export interface SampleState {
  /** Makes the passwords of the document server. */
  secret: string
  accounts: Account[]
  /** Ids of accounts that are gone: whoever took one would be the author of what they had shared. */
  removedIds: string[]
  registrations: Registration[]
  /** How often the credentials of a user of the document server were changed. */
  changedCredentials: Record<string, number>
  sessions: Session[]
  tasks: AccountTask[]
  /** Given out by the stand-in for outside providers; each serves once. */
  providerTokens: { token: string; provider: string }[]
  uploads: Upload[]
  typoReports: { userId: string }[]
  /** The last totals of each guest. */
  guestReadings: { userId: string; booksCompleted: number; readWords: number }[]
  subscriptions: EmailSubscription[]
  wordQuestions: WordQuestion[]
  /** Short links; each address has one. */
  links: { code: string; url: string }[]
  /** Composed by editors. */
  studyCourses: StoredSyllabus[]
  studyGuides: StoredStudyGuide[]
  librarySets: StoredLibrarySet[]
  /** From the ids of publications to who may see them, where editors have changed that. */
  accessStatuses: Record<string, VisibilityStatus>
  erasedBooks: string[]
  /** From the id of a book to its study guide. */
  defaultStudyGuides: Record<string, string>
  /** What administrators have written, by the id of the author, the genre or the book. */
  written: Record<'authors' | 'genres' | 'books', Record<string, DescriptionTexts>>
  /** A changed one takes the place of the old one: only what is new here is written down. */
  studyMaterials: StudyMaterials[]
}
