import type { Account, SampleState } from '../state/SampleState'
import { createGuest } from './createSession'
import { findAccount } from './findAccount'

/** The guest who sends this request, unless he is not meant; otherwise a new one. */
export function getOrCreateGuest(
  state: SampleState,
  runId: string,
  isMeant: (guestId: string) => boolean = () => true,
): Account {
  const session = state.sessions.find((candidate) => candidate.runId === runId)
  const account = findAccount(state, session?.userId)
  if (account?.active === 'Unknown' && isMeant(account.id)) return account
  const guest = createGuest()
  state.accounts.push(guest)
  return guest
}
