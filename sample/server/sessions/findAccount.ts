import type { Account, SampleState } from '../state/SampleState'

export const findAccount = ({ accounts }: SampleState, userId: unknown): Account | undefined =>
  accounts.find(({ id }) => id === userId)

/** Only such an id may be shown to other people. The id of a guest is enough to open the guest's session. */
export const isRegisteredUserId = (state: SampleState, userId: unknown): boolean =>
  findAccount(state, userId)?.active === 'Approved'

/** Finds only registered users, because their email address is confirmed. */
export const findAccountByEmail = ({ accounts }: SampleState, email: string): Account | undefined =>
  accounts.find(
    (account) => account.active === 'Approved' && account.email.toLowerCase() === email.toLowerCase(),
  )
