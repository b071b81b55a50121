import type { Account, SampleState } from '../state/SampleState'

/** Whether this is the account of a registered user. Otherwise, it is the account of a guest. */
export const isRegisteredUser = ({ active }: Account): boolean => active === 'Approved'

export const findAccount = ({ accounts }: SampleState, userId: unknown): Account | undefined =>
  accounts.find(({ id }) => id === userId)

/**
 * Whether this is the id of a registered user, and not of a guest. Only such an id may be shown to other people,
 * because the id of a guest is enough to open the guest's session.
 */
export function isRegisteredUserId(state: SampleState, userId: unknown): boolean {
  const account = findAccount(state, userId)
  return account !== undefined && isRegisteredUser(account)
}

/** Finds only registered users. Guests have an empty email address until they confirm their registration. */
export const findAccountByEmail = ({ accounts }: SampleState, email: string): Account | undefined =>
  accounts.find((account) => isRegisteredUser(account) && account.email.toLowerCase() === email.toLowerCase())
