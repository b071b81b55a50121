import type { Account, SampleState } from '../state/SampleState'

export const findAccount = ({ accounts }: SampleState, userId: unknown): Account | undefined =>
  accounts.find(({ id }) => id === userId)

/**
 * Whether this is the id of a registered user, and not of a guest. Only such an id may be shown to other people,
 * because the id of a guest is enough to open the guest's session.
 */
export const isRegisteredUserId = (state: SampleState, userId: unknown): boolean =>
  findAccount(state, userId)?.active === 'Approved'

/** Finds only registered users, because the email address of a guest is not confirmed. */
export const findAccountByEmail = ({ accounts }: SampleState, email: string): Account | undefined =>
  accounts.find(
    (account) => account.active === 'Approved' && account.email.toLowerCase() === email.toLowerCase(),
  )
