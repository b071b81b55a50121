import type { StoredMaterial } from '@/data/documents/UserDocuments'
import type { DocumentServer } from './documents/createDocumentServer'
import type { SampleState } from './state/SampleState'
import type { Publications } from './files/Publications'
import type { Texts } from './search/openTexts'
import type { Uploads } from './files/Uploads'
import type { PasswordCheck } from './sessions/createPasswordCheck'

export interface Mail {
  to: string
  taskType: string
  link: string
}

/** What the answers of the back-end are made from. */
export interface Services {
  readonly state: SampleState
  readonly documents: DocumentServer
  readonly publications: Publications
  readonly texts: Texts
  readonly uploads: Uploads
  /** A release that is newer than the running version; tests fill it. */
  readonly release: Partial<Record<'buildnumber' | 'iosVersion' | 'androidVersion', string>>
  /** By book: notes of paragraphs that every caller finds there; tests fill them. */
  readonly commonNotes: Map<string, StoredMaterial[]>
  readonly checkPassword: PasswordCheck
  /** The last ones that were sent; only tests read them. */
  readonly mails: Mail[]
  /** Stores what has changed in `state`. */
  readonly saveState: () => void
  /** To whoever runs the server: sent mail, unanswered requests, warnings of the client. */
  readonly print: (text: string) => void
}
