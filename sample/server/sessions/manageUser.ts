/*
 * Stores what a manager enters for another account, either an existing one or one added by the
 * same request. manageUser checks the name, lets findOrAdd supply the account or a ready error
 * response, then overwrites name, rights and photo on the shared state object. If asked, it
 * finally drops the password, ends the sessions and mails a link.
 */
import { FormValidators } from '@/session/FormValidators'
import { giveDefaultCompilations } from '../documents/giveDefaultCompilations'
import type { UserRequest } from '../rest/Controller'
import { recordOf, textOf } from '../rest/fields'
import { form } from '../rest/form'
import type { Services } from '../Services'
import type { Account } from '../state/SampleState'
import { newGuest } from './createSession'
import { endOtherSessions } from './endOtherSessions'
import { findAccount, findAccountByEmail } from './findAccount'
import { mailLink } from './mailLink'

const rights = ['editorRole', 'adminRole', 'studentRole', 'courseTeacherRole'] as const

const failed = (text: string) => ({ status: 'ERROR', text })

/** Whether an administrator's request is about somebody else, or a user who is not there yet. */
export const isAboutOthers = ({ data, user }: UserRequest): boolean => {
  const id = textOf(recordOf(data.profile).id)
  // An empty or missing id counts as the sender's own profile, unless newUser is exactly true.
  return recordOf(data.profilePersistingInfo).newUser === true || (id !== '' && id !== user.id)
}

async function findOrAdd(services: Services, request: UserRequest): Promise<Account | object> {
  const profile = recordOf(request.data.profile)
  const { state } = services
  if (recordOf(request.data.profilePersistingInfo).newUser !== true) {
    return findAccount(state, profile.id) ?? failed('This user was not found.')
  }
  const email = textOf(profile.email).trim()
  // No await separates this check from the push below, so two simultaneous requests cannot both
  // add the same address.
  if (findAccountByEmail(state, email)) return { emailAlredyIsUsed: true }
  if (!FormValidators.isEmail(email) || email.length > FormValidators.emailMaxLength) {
    return failed('This is not a valid email address.')
  }
  // The spread comes first so that active and email replace the guest's values.
  const account: Account = { ...newGuest(), active: 'Approved', email }
  state.accounts.push(account)
  await giveDefaultCompilations(account.id, services)
  return account
}

/** What administrators store of others; the address of a user stays. */
export async function manageUser(request: UserRequest, services: Services): Promise<object> {
  const profile = recordOf(request.data.profile)
  const name = textOf(profile.name)
  // Checked before findOrAdd, so that a bad name leaves no half-filled new account behind.
  if (!FormValidators.isNameValid(name)) return failed('This is not a valid name.')
  const found = await findOrAdd(services, request)
  // Only an account has providers; an object without it is an error response and goes back
  // unchanged.
  if (!('providers' in found)) return found
  const fileHash = form.short(recordOf(profile.photo).fileHash)
  // Only a literal true grants a right. A missing field or the text "true" becomes false, so
  // omitting a right revokes it.
  const roles = Object.fromEntries(rights.map((right) => [right, profile[right] === true]))
  Object.assign(found, { name, ...roles, photo: fileHash ? { fileHash } : {}, modifiedAt: Date.now() })
  // The picture that he has chosen for somebody goes with that user.
  const { id: managerId } = request.user
  const upload = services.state.uploads.find(
    (file) => file.fileHash === fileHash && file.userId === managerId,
  )
  if (upload) upload.userId = found.id
  if (recordOf(request.data.profilePersistingInfo).passwordPersistingModeEnum === 'GenerateAutomatically') {
    renewPassword(services, found, request.clientAddress)
  }
  return { status: 'OK' }
}

/** Nobody can sign in with the old one any more; a mail brings the way to a new one. */
function renewPassword(services: Services, account: Account, clientAddress: string): void {
  delete account.password
  // Runs before mailLink because it marks the user's ResetPassword tasks as Used, which would also
  // hit one created for the new mail.
  endOtherSessions(services, account.id, '')
  const mail = { to: account.email, taskType: 'ResetPassword', userId: account.id }
  mailLink(services, clientAddress, mail)
}
