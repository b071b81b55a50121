import type { Services } from '../Services'

/**
 * Signs a user out everywhere except in the session with this run id. It also changes the password for the document
 * server, and makes emailed links for choosing a new password invalid.
 */
export function endOtherSessions({ state, documents }: Services, userId: string, runId: string): void {
  state.sessions = state.sessions.filter((session) => session.userId !== userId || session.runId === runId)
  for (const task of state.tasks) {
    if (task.userId === userId && task.taskType === 'ResetPassword') task.status = 'Used'
  }
  documents.changeCredentials(userId)
}
