import type { Account, SampleState } from '../state/SampleState'
import { newGuest } from './createSession'
import { findAccount } from './findAccount'

/** The guest who sends this request, when the given id is his own; otherwise a new one. */
export function takeGuest(state: SampleState, runId: string, userId: unknown): Account {
  const session = state.sessions.find((candidate) => candidate.runId === runId)
  const account = findAccount(state, session?.userId)
  if (account?.active === 'Unknown' && account.id === userId) return account
  const guest = newGuest()
  state.accounts.push(guest)
  return guest
}
