import { randomUUID } from 'node:crypto'
import type { Account, Registration, SampleState } from '../state/SampleState'
import { findAccount, findAccountByEmail } from './findAccount'

type Asked = Pick<Registration, 'userId' | 'email' | 'name' | 'password'>

const isSameAddress = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase()

/** Without a user that of somebody who has no session either. */
export const findRegistration = (
  { registrations, sessions }: SampleState,
  userId: string | undefined,
  email: string,
): Registration | undefined =>
  registrations.findLast(
    (entry) =>
      isSameAddress(entry.email, email) &&
      (userId === undefined
        ? sessions.every((open) => open.userId !== entry.userId)
        : entry.userId === userId),
  )

/** Asked for again, it stays the same one, and so do the links that were mailed for it. */
export function saveRegistration(state: SampleState, asked: Asked): void {
  const known = findRegistration(state, asked.userId, asked.email)
  if (known) Object.assign(known, asked)
  else state.registrations.push({ ...asked, id: randomUUID(), isConfirmed: false })
}

/** Makes an account of the guest; nothing when he has one by now, or the address belongs to somebody else. */
export function confirmRegistration(state: SampleState, registration?: Registration): Account | undefined {
  const account = findAccount(state, registration?.userId)
  if (!registration || account?.active !== 'Unknown') return undefined
  const { email, name, password } = registration
  if (findAccountByEmail(state, email)) return undefined
  registration.isConfirmed = true
  return Object.assign(account, { email, name, password, active: 'Approved', registeredAt: Date.now() })
}
