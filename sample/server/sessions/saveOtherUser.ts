import { FormValidators } from '@/session/FormValidators'
import { copyDefaultCompilations } from '../documents/copyDefaultCompilations'
import type { UserRequest } from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import { parsers } from '../rest/parsers'
import type { Services } from '../Services'
import type { Account } from '../state/SampleState'
import { createGuest } from './createSession'
import { endOtherSessions } from './endOtherSessions'
import { findAccount, findAccountByEmail } from './findAccount'
import { printEmailWithLink } from './printEmailWithLink'

const rights = ['editorRole', 'adminRole', 'studentRole', 'courseTeacherRole'] as const

const failed = (text: string) => ({ status: 'ERROR', text })

/** Whether an administrator's request is about somebody else, or a user who is not there yet. */
export const isForOtherUser = ({ data, user }: UserRequest): boolean => {
  const id = asText(asRecord(data.profile).id)
  return asRecord(data.profilePersistingInfo).newUser === true || (id !== '' && id !== user.id)
}

async function findOrAdd(services: Services, request: UserRequest): Promise<Account | object> {
  const profile = asRecord(request.data.profile)
  const { state } = services
  if (asRecord(request.data.profilePersistingInfo).newUser !== true) {
    return findAccount(state, profile.id) ?? failed('This user was not found.')
  }
  const email = asText(profile.email).trim()
  if (findAccountByEmail(state, email)) return { emailAlredyIsUsed: true }
  if (!FormValidators.isEmail(email) || email.length > FormValidators.emailMaxLength) {
    return failed('This is not a valid email address.')
  }
  const account: Account = { ...createGuest(), active: 'Approved', email }
  state.accounts.push(account)
  await copyDefaultCompilations(account.id, services)
  return account
}

/** What administrators store of others; the address of a user stays. */
export async function saveOtherUser(request: UserRequest, services: Services): Promise<object> {
  const profile = asRecord(request.data.profile)
  const name = asText(profile.name)
  if (!FormValidators.isNameValid(name)) return failed('This is not a valid name.')
  const found = await findOrAdd(services, request)
  if (!('providers' in found)) return found
  const fileHash = parsers.shortText(asRecord(profile.photo).fileHash)
  const roles = Object.fromEntries(rights.map((right) => [right, profile[right] === true]))
  Object.assign(found, { name, ...roles, photo: fileHash ? { fileHash } : {}, modifiedAt: Date.now() })
  // The picture that he has chosen for somebody goes with that user.
  const { id: managerId } = request.user
  const upload = services.state.uploads.find(
    (file) => file.fileHash === fileHash && file.userId === managerId,
  )
  if (upload) upload.userId = found.id
  if (asRecord(request.data.profilePersistingInfo).passwordPersistingModeEnum === 'GenerateAutomatically') {
    renewPassword(services, found, request.clientUrl)
  }
  return { status: 'OK' }
}

/** Nobody can sign in with the old one any more; a mail brings the way to a new one. */
function renewPassword(services: Services, account: Account, clientAddress: string): void {
  delete account.password
  endOtherSessions(services, account.id, '')
  const mail = { to: account.email, taskType: 'ResetPassword', userId: account.id }
  printEmailWithLink(services, clientAddress, mail)
}
