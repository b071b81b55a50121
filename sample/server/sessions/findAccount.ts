import type { Account, SampleState } from '../state/SampleState'

export const findAccount = ({ accounts }: SampleState, userId: unknown): Account | undefined =>
  accounts.find(({ id }) => id === userId)

/** Only a confirmed address names an account. */
export const findAccountByEmail = ({ accounts }: SampleState, email: string): Account | undefined =>
  accounts.find(
    (account) => account.active === 'Approved' && account.email.toLowerCase() === email.toLowerCase(),
  )
