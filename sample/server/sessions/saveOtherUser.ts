import { FormValidators } from '@/session/FormValidators'
import { copyDefaultCompilations } from '../documents/copyDefaultCompilations'
import type { UserRequest } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import { parsers } from '../rest/parsers'
import type { Services } from '../Services'
import type { Account } from '../state/SampleState'
import { createProfileError } from './createProfileError'
import { createGuest } from './createSession'
import { endSessions } from './endSessions'
import { findAccount, findAccountByEmail } from './findAccount'
import { printEmailWithLink } from './printEmailWithLink'

const roleFields = ['editorRole', 'adminRole', 'studentRole', 'courseTeacherRole'] as const

const isForNewUser = ({ data }: UserRequest): boolean => asRecord(data.profilePersistingInfo).newUser === true

/** Whether a request would create a user, or change the profile of another user. */
export const isForOtherUser = (request: UserRequest): boolean => {
  const id = asText(asRecord(request.data.profile).id)
  return isForNewUser(request) || (id !== '' && id !== request.user.id)
}

/** Returns the account to change, or the response that says why there is none. */
async function findOrCreateAccount(
  services: Services,
  request: UserRequest,
): Promise<{ account: Account } | { error: object }> {
  const profile = asRecord(request.data.profile)
  const { state } = services
  if (!isForNewUser(request)) {
    const account = findAccount(state, profile.id)
    return account ? { account } : { error: createProfileError('This user was not found.') }
  }
  const email = asText(profile.email).trim()
  // The client expects this misspelt field.
  if (findAccountByEmail(state, email)) return { error: { emailAlredyIsUsed: true } }
  if (!FormValidators.isEmail(email) || email.length > FormValidators.emailMaxLength) {
    return { error: createProfileError('This is not a valid email address.') }
  }
  const account: Account = { ...createGuest(), active: 'Approved', email }
  state.accounts.push(account)
  await copyDefaultCompilations(account.id, services)
  return { account }
}

/**
 * Creates or changes another user with the name, photo and roles that an administrator has entered. The email address
 * of an existing user stays the same.
 */
export async function saveOtherUser(request: UserRequest, services: Services): Promise<object> {
  const profile = asRecord(request.data.profile)
  const name = asText(profile.name)
  if (!FormValidators.isNameValid(name)) return createProfileError('This is not a valid name.')
  const result = await findOrCreateAccount(services, request)
  if ('error' in result) return result.error
  const { account } = result
  const fileHash = parsers.shortText(asRecord(profile.photo).fileHash)
  const roles = Object.fromEntries(roleFields.map((field) => [field, profile[field] === true]))
  Object.assign(account, { name, ...roles, photo: fileHash ? { fileHash } : {}, modifiedAt: Date.now() })
  // If the administrator has uploaded the photo, it now belongs to the other user, and is deleted with that account.
  const upload = services.state.uploads.find(
    (file) => file.fileHash === fileHash && file.userId === request.user.id,
  )
  if (upload) upload.userId = account.id
  const { passwordPersistingModeEnum } = asRecord(request.data.profilePersistingInfo)
  // Despite this name, no password is generated: the user chooses one.
  if (passwordPersistingModeEnum === 'GenerateAutomatically') {
    resetPassword(services, account, request.clientUrl)
  }
  return { status: 'OK' }
}

/** Deletes the password, signs the user out, and prints an email with a link for choosing a new password. */
function resetPassword(services: Services, account: Account, clientUrl: string): void {
  delete account.password
  endSessions(services, account.id)
  printEmailWithLink(services, clientUrl, {
    to: account.email,
    taskType: 'ResetPassword',
    userId: account.id,
  })
}
