import type { Account, SampleState } from '../state/SampleState'
import { createGuest } from './createSession'
import { findAccount, isRegisteredUser } from './findAccount'

/**
 * Returns the guest whose session has this run id. Creates a new guest if there is none, or if `isExpected` rejects the
 * id.
 */
export function getOrCreateGuest(
  state: SampleState,
  runId: string,
  isExpected: (guestId: string) => boolean = () => true,
): Account {
  const session = state.sessions.find((candidate) => candidate.runId === runId)
  const account = findAccount(state, session?.userId)
  if (account && !isRegisteredUser(account) && isExpected(account.id)) return account
  const guest = createGuest()
  state.accounts.push(guest)
  return guest
}
