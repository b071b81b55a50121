import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import type { AuthResult } from '@/session/AuthResult'

/** The session of a guest while the server cannot be reached. `refreshActions` replaces it by a real one later. */
export const localFakeSession: AuthResult = {
  isRegistered: false,
  message: '',
  runId: '',
  sessionId: 'local-fake-session-id',
  status: 'loggedIn',
  user: { id: '', active: ApprovalStatuses.UNKNOWN },
}
