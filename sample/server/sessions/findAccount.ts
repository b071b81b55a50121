import type { Account, SampleState } from '../state/SampleState'

export const findAccount = ({ accounts }: SampleState, userId: unknown): Account | undefined =>
  accounts.find(({ id }) => id === userId)

/** Only a confirmed address names an account. */
export const findAccountByEmail = ({ accounts }: SampleState, email: string): Account | undefined =>
  accounts.find(
    (account) => account.active === 'Approved' && account.email.toLowerCase() === email.toLowerCase(),
  )

/** The guest who sends this request, when the given id is his own. */
export function findOwnGuest(state: SampleState, runId: string, userId: unknown): Account | undefined {
  const session = state.sessions.find((candidate) => candidate.runId === runId)
  const account = findAccount(state, session?.userId)
  return account?.active === 'Unknown' && account.id === userId ? account : undefined
}
