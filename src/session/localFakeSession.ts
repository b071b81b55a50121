import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import type { AuthResult } from '@/session/AuthResult'

/** A guest without a server: the application works, and keeps trying for a real session. */
export const localFakeSession: AuthResult = {
  isRegistered: false,
  message: '',
  runId: '',
  sessionId: 'local-fake-session-id',
  status: 'loggedIn',
  user: { id: '', active: ApprovalStatuses.UNKNOWN },
}
