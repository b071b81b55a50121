import type { UserRecord } from '@/session/UserProfile'

/** The result of a successful sign-in. */
export interface AuthResult {
  /** "pendingLogIn" if the account is not approved yet, or if guests may not use the application. */
  status: 'loggedIn' | 'pendingLogIn'
  /** Always empty. */
  message: string
  user: UserRecord
  runId: string
  sessionId: string
  /** Whether this sign-in has created the account. Only `isNewUser` has an effect in the application. */
  isRegistered: boolean
  /** Whether the account is new. Then the sign-in counts as a registration, and another page can follow. */
  isNewUser?: boolean
}

/** The part of the result that decides what the user sees next. */
export type SignInOutcome = Pick<AuthResult, 'status' | 'isRegistered' | 'isNewUser'>
