import type { Services } from '../Services'

/**
 * Whoever was in by the old password, or by the id of the guest before, is out; the one who asks stays. Mails that
 * lead to a new password serve no longer.
 */
export function endOtherSessions({ state, documents }: Services, userId: string, runId: string): void {
  state.sessions = state.sessions.filter((open) => open.userId !== userId || open.runId === runId)
  for (const task of state.tasks) {
    if (task.userId === userId && task.taskType === 'ResetPassword') task.status = 'Used'
  }
  documents.changeCredentials(userId)
}
