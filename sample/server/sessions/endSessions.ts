import type { Services } from '../Services'

/**
 * Signs a user out on all devices, except in the session with the run id `keptRunId`. Also changes the password for the
 * document server, and makes emailed links for choosing a new password invalid.
 */
export function endSessions({ state, documents }: Services, userId: string, keptRunId?: string): void {
  state.sessions = state.sessions.filter(
    (session) => session.userId !== userId || session.runId === keptRunId,
  )
  for (const task of state.tasks) {
    if (task.userId === userId && task.taskType === 'ResetPassword') task.status = 'Used'
  }
  documents.changeCredentials(userId)
}
