import type { Account, SampleState } from '../state/SampleState'

export const findAccount = ({ accounts }: SampleState, userId: unknown): Account | undefined =>
  accounts.find(({ id }) => id === userId)

/** The id of a guest opens his session: nobody else may read it. */
export const isRegisteredUserId = (state: SampleState, userId: unknown): boolean =>
  findAccount(state, userId)?.active === 'Approved'

/** Only a confirmed address names an account. */
export const findAccountByEmail = ({ accounts }: SampleState, email: string): Account | undefined =>
  accounts.find(
    (account) => account.active === 'Approved' && account.email.toLowerCase() === email.toLowerCase(),
  )
