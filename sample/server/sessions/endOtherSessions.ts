import type { Services } from '../Services'

/** Whoever was in by the old password, or by the id of the guest before, is out; the one who asks stays. */
export function endOtherSessions({ state, documents }: Services, userId: string, runId: string): void {
  state.sessions = state.sessions.filter((open) => open.userId !== userId || open.runId === runId)
  documents.changeCredentials(userId)
}
