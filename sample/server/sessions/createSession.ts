import { randomBytes, randomUUID } from 'node:crypto'
import { omit } from 'es-toolkit'
import type { SyncCredentials } from '@/data/agent/agentConfigBuilder'
import type { DocumentServer } from '../documents/createDocumentServer'
import type { Services } from '../Services'
import type { Account } from '../state/SampleState'
import { isRegisteredUser } from './findAccount'

/** Fields of an account that are not sent with it. Some of them have their own requests. */
const privateFields = [
  'password',
  'providers',
  'suggestions',
  'assessmentResults',
  'givenWords',
  'about',
  'demographicData',
] as const

/** An account as it is sent to the user's own client. */
export type UserRecord = Omit<Account, (typeof privateFields)[number]> & {
  userId: string
  externaluserid: string[]
  type: string
  hasPassword: boolean
  /** User name and password for the document server. */
  sync: SyncCredentials
}

export interface CreatedSession {
  sessionId: string
  runId: string
  user: UserRecord
}

export const createGuest = (id: string = randomUUID()): Account => ({
  id,
  email: '',
  name: '',
  active: 'Unknown',
  registeredAt: Date.now(),
  modifiedAt: Date.now(),
  editorRole: false,
  adminRole: false,
  studentRole: false,
  courseTeacherRole: false,
  deleteAfter: 0,
  photo: {},
  providers: [],
})

/** Returns a user record without access to the user's documents. */
export const toUserDetails = (account: Account): Omit<UserRecord, 'sync'> => ({
  ...omit(account, privateFields),
  userId: account.id,
  externaluserid: account.providers,
  type: isRegisteredUser(account) ? 'User' : 'Guest',
  hasPassword: !!account.password,
})

export const buildUserRecord = async (account: Account, documents: DocumentServer): Promise<UserRecord> => ({
  ...toUserDetails(account),
  sync: await documents.getSyncCredentials(account.id),
})

/**
 * Opens a new session for the user with this id. If there is no such user, it creates a guest with this id. Without an
 * id, it creates a guest with a new one.
 */
export async function createSession(
  { state, documents, saveState }: Pick<Services, 'state' | 'documents' | 'saveState'>,
  userId?: string,
): Promise<CreatedSession> {
  let account = state.accounts.find(({ id }) => id === userId)
  if (!account) {
    account = createGuest(userId)
    state.accounts.push(account)
  }
  const runId = randomBytes(24).toString('hex')
  const sessionId = randomUUID()
  state.sessions.push({ runId, sessionId, userId: account.id })
  // After a request, `handleRestRequest` saves the state anyway. But tests call this function without a request.
  saveState()
  return { runId, sessionId, user: await buildUserRecord(account, documents) }
}
