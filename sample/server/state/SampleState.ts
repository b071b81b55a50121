import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { StoredSyllabus } from '@/editor/syllabus/StoredSyllabus'
import type { RawPublication } from '@/library/records/PublicationFields'
import type { VisibilityStatus } from '@/core/constants/publications/VisibilityStatuses'
import type { PasswordHash } from '../sessions/passwords'

// All times are in ms since 1970.

export interface AssessmentResult {
  /** The level of the words that the user knows, from 1 to 14. */
  level: number
  /**
   * The level of the books that suit the user, from 1 to 12.9. The decimals show how close the user is to the next
   * level.
   */
  bookLevel: number
  /** The estimated number of words that the user knows. */
  masteryLevel: number
  completed: boolean
  completedMandatoryQuestions: boolean
  passedAt: number
}

/** A registered user or a guest. */
export interface Account {
  /** A guest who registers keeps this id. */
  id: string
  email: string
  name: string
  /** "Approved" for a registered user, "Unknown" for a guest. */
  active: 'Approved' | 'Unknown'
  registeredAt: number
  modifiedAt: number
  editorRole: boolean
  adminRole: boolean
  studentRole: boolean
  courseTeacherRole: boolean
  /** When the account should be deleted, as the user has requested, or 0. This server never does it automatically. */
  deleteAfter: number
  photo: { fileHash?: string }
  password?: PasswordHash
  /** The names of the sign-in providers that the user has used. */
  providers: string[]
  /** Ids of the books that the library suggests to the user. */
  suggestions?: string[]
  /** Oldest first. */
  assessmentResults?: AssessmentResult[]
  /** The words that the assessment has already asked the user about, the most recent ones last. */
  givenWords?: string[]
  /** What the user has entered in the questions about their role, age and language. */
  about?: { roles: string[]; ageRange: number[]; language: string }
  demographicData?: Record<string, unknown>
}

/** What a guest has entered to register. The account gets these data when the user has confirmed the email address. */
export interface Registration {
  id: string
  /** The id of the guest. */
  userId: string
  email: string
  name: string
  password: PasswordHash
  isConfirmed: boolean
}

export interface Session {
  /** The secret that the client sends with each request. */
  runId: string
  /** With this id, the client ends the session when the user signs out. */
  sessionId: string
  userId: string
}

/** What a link in an email allows the user to do: confirm the email address, or choose a new password. */
export interface AccountTask {
  /** The secret in the link. */
  code: string
  /** "RegisterUserProfile" or "ResetPassword". */
  taskType: string
  userId: string
  registrationId?: string
  createdAt: number
  /** "Confirmed" when the link was opened. The task then allows one sign-in or one new password. */
  status: 'Open' | 'Confirmed' | 'Used'
}

/** A file that a user has uploaded. */
export interface Upload {
  /** The name under which the file is stored. Despite its own name, this is a random id, so no two uploads share it. */
  fileHash: string
  userId: string
  /** The MIME type. The server detects it from the content. */
  type: string
}

/** An editor's question about the meaning of a word. */
export interface WordQuestion {
  _id: string
  word: string
  level: number | null
  question: string
  answer: string
  incorrectAnswers: string[]
}

/** Which regular emails a user gets, and who else gets reports about the user's reading. */
export interface EmailSubscription {
  userId: string
  /** The other people who get reports. `reportType` is the period of their reports, such as "weekly". */
  recipients: { email: string; reportType: string }[]
  /** The period of the reports to the user, or undefined if they are switched off. */
  own?: string
  /** The period of the newsletter, or undefined if it is switched off. */
  news?: string
}

export interface StoredStudyGuide extends RawPublication {
  _id: string
  bookId: string
  /** The editors who may change the study guide. */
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

/** Texts that describe an author, a genre or a book, by field. */
export interface DescriptionTexts {
  [field: string]: string | Question[] | undefined
  FAQ?: Question[]
  /** The name of an uploaded image. */
  image?: string
}

/** An essay task, a quiz or a set of flashcards. */
export interface StoredExercise {
  _id: string
  [field: string]: unknown
}

/** What a user has added between the paragraphs of a book. */
export interface StudyMaterials {
  userId: string
  bookId: string
  /** Paragraph notes, including deleted ones. */
  comments: StoredMaterial[]
  essayTask: StoredExercise[]
  test: StoredExercise[]
}

/** Everything that the sample server stores, except documents and uploaded files. */
export interface SampleState {
  /** The key from which the passwords for the document server are derived. */
  secret: string
  accounts: Account[]
  /**
   * Ids of deleted accounts. No guest may get such an id, because the guest would count as the author of the
   * compilations that the deleted account has shared.
   */
  removedIds: string[]
  registrations: Registration[]
  /** How often the password for the document server was changed, by user name on that server. */
  changedCredentials: Record<string, number>
  sessions: Session[]
  tasks: AccountTask[]
  /** Tokens from the simulated sign-in providers. Each one can be used once. */
  providerTokens: { token: string; provider: string }[]
  uploads: Upload[]
  /** Reports of mistakes in books. They have more fields, which the server only stores. */
  typoReports: { userId: string }[]
  /** The latest reading totals of each guest. */
  guestReadings: { userId: string; booksCompleted: number; readWords: number }[]
  subscriptions: EmailSubscription[]
  wordQuestions: WordQuestion[]
  /** Short links. There is only one for each URL. */
  links: { code: string; url: string }[]
  /** The syllabuses, which stored data and requests call study courses. */
  studyCourses: StoredSyllabus[]
  studyGuides: StoredStudyGuide[]
  librarySets: StoredLibrarySet[]
  /** Who may see a publication, by its id. Contains only what an administrator has changed. */
  accessStatuses: Record<string, VisibilityStatus>
  /** Ids of deleted books. */
  erasedBooks: string[]
  /**
   * The ids of the study guides that editors have chosen as the default of a book, by book id. If the study guide was
   * deleted, the application shows none as the default.
   */
  defaultStudyGuides: Record<string, string>
  /** Texts that administrators have written, by the id of the author, genre or book. */
  written: Record<'authors' | 'genres' | 'books', Record<string, DescriptionTexts>>
  /** To change an item, replace it with a new object. Only new objects are written to the disk. */
  studyMaterials: StudyMaterials[]
}
