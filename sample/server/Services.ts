import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { DocumentServer } from './documents/createDocumentServer'
import type { Publications } from './files/Publications'
import type { Uploads } from './files/Uploads'
import type { TextIndexes } from './search/createTextIndexes'
import type { PasswordCheck } from './sessions/createPasswordCheck'
import type { SampleState } from './state/SampleState'

export interface SentEmail {
  to: string
  taskType: string
  link: string
}

/** The data and functions that request handlers use. */
export interface Services {
  readonly state: SampleState
  readonly documents: DocumentServer
  readonly publications: Publications
  readonly textIndexes: TextIndexes
  readonly uploads: Uploads
  /** Paragraph notes that all users receive, by book id. Only tests add them. */
  readonly notesForAllUsers: Map<string, StoredMaterial[]>
  /** Checks a password. After several wrong passwords, the check takes longer. */
  readonly checkPassword: PasswordCheck
  /** The latest emails. They are never really sent. Only tests read this list. */
  readonly sentEmails: SentEmail[]
  /** Saves the changes of `state`. */
  readonly saveState: () => void
  /** Prints a line in the terminal, for example an email, a failed request or a warning from the client. */
  readonly print: (text: string) => void
}
