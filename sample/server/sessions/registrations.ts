import { randomUUID } from 'node:crypto'
import type { Account, Registration, SampleState } from '../state/SampleState'
import { findAccount, findAccountByEmail, isRegisteredUser } from './findAccount'

/** In characters. The limit applies to names and to email addresses. */
export const MAX_NAME_LENGTH = 300

type RegistrationData = Pick<Registration, 'userId' | 'email' | 'name' | 'password'>

const isSameEmail = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase()

/**
 * Finds the latest registration of this guest with this email address. If the server has lost the guest's session, the
 * user id is undefined. It then searches the registrations of all guests without a session.
 */
export const findRegistration = (
  { registrations, sessions }: SampleState,
  userId: string | undefined,
  email: string,
): Registration | undefined =>
  registrations.findLast(
    (registration) =>
      isSameEmail(registration.email, email) &&
      (userId === undefined
        ? sessions.every((session) => session.userId !== registration.userId)
        : registration.userId === userId),
  )

/**
 * Saves what a guest has entered to register. If the guest registers again with the same email address, the
 * registration keeps its id, so that the links in earlier emails still work.
 */
export function saveRegistration(state: SampleState, data: RegistrationData): void {
  const existing = findRegistration(state, data.userId, data.email)
  if (existing) Object.assign(existing, data)
  else state.registrations.push({ ...data, id: randomUUID(), isConfirmed: false })
}

/**
 * Turns the guest into a registered user. Returns undefined if the guest has registered already, or if the email
 * address now belongs to another account.
 */
export function confirmRegistration(state: SampleState, registration?: Registration): Account | undefined {
  const account = findAccount(state, registration?.userId)
  if (!registration || !account || isRegisteredUser(account)) return undefined
  const { email, name, password } = registration
  if (findAccountByEmail(state, email)) return undefined
  registration.isConfirmed = true
  return Object.assign(account, { email, name, password, active: 'Approved', registeredAt: Date.now() })
}
