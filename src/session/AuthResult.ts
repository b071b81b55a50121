import type { UserRecord } from '@/session/UserProfile'

/** What a successful sign-in gives. */
export interface AuthResult {
  status: 'loggedIn' | 'pendingLogIn'
  message: string
  user: UserRecord
  runId: string
  sessionId: string
  /** The account was registered by this sign-in. */
  isRegistered: boolean
  isNewUser?: boolean
}

/** What leads the user on after it. */
export type SignInOutcome = Pick<AuthResult, 'status' | 'isRegistered' | 'isNewUser'>
