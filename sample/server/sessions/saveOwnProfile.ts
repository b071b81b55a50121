import type { UserRequest } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import { parsers } from '../rest/parsers'
import type { Services } from '../Services'
import { createProfileError } from './createProfileError'
import { endSessions } from './endSessions'
import { isRegisteredUser } from './findAccount'
import { hashPassword, isCorrectPassword, isValidNewPassword } from './passwords'
import { MAX_NAME_LENGTH } from './registrations'

/** Changes the password, and signs the user out on other devices. Returns an error if the password was not changed. */
async function changePassword(
  { data, user, runId, remoteAddress }: UserRequest,
  services: Services,
): Promise<object | undefined> {
  const { newPassword, passwordConfirmation } = asRecord(data.profilePersistingInfo)
  const isConfirmed =
    // A user who has signed in only with a provider has no password.
    !user.password ||
    (await services.checkPassword(user.email, remoteAddress, () =>
      isCorrectPassword(asText(passwordConfirmation), user.password),
    ))
  if (!isConfirmed) return createProfileError('Password confirmation failed.')
  if (!isValidNewPassword(asText(newPassword))) {
    return createProfileError('This password does not meet the rules.')
  }
  user.password = await hashPassword(asText(newPassword))
  endSessions(services, user.id, runId)
  return undefined
}

/** Saves the name, the photo and the password that users have entered in their own profile. */
export async function saveOwnProfile(request: UserRequest, services: Services): Promise<object> {
  const { data, user } = request
  const profile = asRecord(data.profile)
  const email = asText(profile.email).trim()
  const name = asText(profile.name)
  if (!isRegisteredUser(user)) return createProfileError('Guests have no profile.')
  // A new email address would have to be confirmed first.
  if (email && email !== user.email) return createProfileError('The email address cannot be changed.')
  if (Math.max(email.length, name.length) > MAX_NAME_LENGTH) {
    return createProfileError('The name or email address is too long.')
  }
  if (asRecord(data.profilePersistingInfo).passwordPersistingModeEnum === 'SetNew') {
    const error = await changePassword(request, services)
    if (error) return error
  }
  const fileHash = parsers.shortText(asRecord(profile.photo).fileHash)
  Object.assign(user, { name, photo: fileHash ? { fileHash } : {}, modifiedAt: Date.now() })
  return { status: 'OK' }
}
