import type { PasswordHash } from '../sessions/passwords'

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
  createdAt: number
  status: 'Open' | 'Confirmed' | 'Used'
}

/** Everything that the sample server remembers, apart from documents and uploaded files. */
export interface SampleState {
  /** Makes the passwords of the document server. */
  secret: string
  accounts: Account[]
  sessions: Session[]
  tasks: AccountTask[]
  typoReports: unknown[]
}
