import type { Account, SampleState } from '../state/SampleState'
import { createGuest } from './createSession'
import { isRegisteredUser } from './findAccount'

/** Returns the user if this is a guest. Creates a new guest for a registered user, or if there is no user. */
export function getOrCreateGuest(state: SampleState, user: Account | undefined): Account {
  if (user && !isRegisteredUser(user)) return user
  const guest = createGuest()
  state.accounts.push(guest)
  return guest
}
