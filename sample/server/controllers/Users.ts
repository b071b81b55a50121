import { FormValidators } from '@/session/FormValidators'
import { sendUpload } from '../files/sendUpload'
import { giveDefaultCompilations } from '../documents/giveDefaultCompilations'
import { administrator, anybody, refusal, session, type Controller } from '../rest/Controller'
import { recordOf, textOf } from '../rest/fields'
import { form } from '../rest/form'
import { findTask, isExpired, useTask } from '../sessions/accountTasks'
import { userRecord } from '../sessions/createSession'
import { endOtherSessions } from '../sessions/endOtherSessions'
import { findAccount, findAccountByEmail } from '../sessions/findAccount'
import { hashPassword, isPassword } from '../sessions/passwords'
import { confirmRegistration, findRegistration, renewRegistration } from '../sessions/registrations'
import { collectStatistics, describeForAdministrators, listUsers } from '../sessions/listUsers'
import { mailLink } from '../sessions/mailLink'
import { isAboutOthers, manageUser } from '../sessions/manageUser'
import { removeAccount } from '../sessions/removeAccount'
import { takeGuest } from '../sessions/takeGuest'

const ok = { status: 'OK' }
const failed = { status: 'ERROR' }
const deletionDelay = 30 * 24 * 60 * 60 * 1000

/** In characters, of a name or an address. */
const longestName = 300

const mailedTasks = ['RegisterUserProfile', 'ResetPassword']

const isNewPassword = (password: string): boolean =>
  FormValidators.hasPasswordValidFormat(password) && password.length <= FormValidators.passwordMaxLength

export const Users: Controller = {
  path: 'rest/user',
  actions: {
    'POST userregistration': anybody(async ({ data, runId, user }, { state }) => {
      // What he has read would not come along.
      if (runId && !user) return refusal('This session has ended.')
      const email = textOf(data.email).trim()
      const name = textOf(data.name)
      const password = textOf(data.password)
      if (!FormValidators.isEmail(email) || !isNewPassword(password)) return failed
      if (findAccountByEmail(state, email)) return failed
      if (Math.max(email.length, name.length) > longestName) return failed
      const { id: userId } = takeGuest(state, runId)
      renewRegistration(state, { userId, email, name, password: await hashPassword(password) })
      return ok
    }),

    'POST registeremail': anybody(({ data, runId, clientAddress }, services) => {
      const { state } = services
      const typed = textOf(data.userEmail).trim()
      const taskType = textOf(data.taskType)
      const guestId = state.sessions.find((open) => open.runId === runId)?.userId
      const registration = findRegistration(state, guestId, typed)
      const account = findAccountByEmail(state, typed)
      // Another address may read as the same: a Kelvin sign is a "K" in lower case.
      const [userId, to] =
        taskType === 'ResetPassword'
          ? [account?.id, account?.email]
          : [registration?.userId, registration?.email]
      if (!mailedTasks.includes(taskType)) return refusal('There is no email of this kind.')
      // The same answer for an unknown address: nobody learns here who has an account.
      if (!userId || !to) return ok
      mailLink(services, clientAddress, { to, taskType, userId, registrationId: registration?.id })
      return ok
    }),

    'POST confirm': anybody(async ({ data, runId }, services) => {
      const { state } = services
      const task = findTask(state, data.taskConfirmationHashCode)
      if (!task) return refusal('This link is not valid.')
      const { taskType } = task
      const registration = state.registrations.find(({ id }) => id === task.registrationId)
      // Who has only looked at the way to a new password may come again.
      const isDone =
        taskType === 'ResetPassword'
          ? task.status === 'Used'
          : task.status !== 'Open' || registration?.isConfirmed
      if (isDone) return { data: { taskType, status: 'Processed' } }
      if (isExpired(task)) return { data: { taskType, status: 'Expired' } }
      if (taskType === 'RegisterUserProfile') {
        if (!confirmRegistration(state, registration))
          return refusal('This email address can no longer be confirmed.')
        endOtherSessions(services, task.userId, runId)
        await giveDefaultCompilations(task.userId, services)
      }
      task.status = 'Confirmed'
      return { data: { taskType, status: 'Confirm' } }
    }),

    'POST resetpassword': anybody(async ({ data }, services) => {
      const { state } = services
      const password = textOf(data.password)
      const userId = isNewPassword(password) && useTask(state, data.taskConfirmationHashCode, 'ResetPassword')
      const account = findAccount(state, userId)
      if (!account) return failed
      account.password = await hashPassword(password)
      endOtherSessions(services, account.id, '')
      return ok
    }),

    'GET profile': session(async ({ data, user }, { documents, state }) => {
      if (data.id !== user.id) {
        const other = user.adminRole && findAccount(state, data.id)
        if (!other) return refusal('This is the profile of another user.')
        const userProfileInfo = describeForAdministrators(state, other)
        return { userProfileInfo, userProfileStatus: { hasPassword: userProfileInfo.hasPassword } }
      }
      const userProfileInfo = await userRecord(user, documents)
      return { userProfileInfo, userProfileStatus: { hasPassword: userProfileInfo.hasPassword } }
    }),

    'POST persistuserprofile': session(async (request, services) => {
      const { data, user, runId, remoteAddress } = request
      if (isAboutOthers(request)) {
        return user.adminRole ? manageUser(request, services) : refusal('Only administrators can do this.')
      }
      const profile = recordOf(data.profile)
      const info = recordOf(data.profilePersistingInfo)
      const email = textOf(profile.email).trim()
      const newPassword = textOf(info.newPassword)
      if (user.active !== 'Approved') return { status: 'ERROR', text: 'A guest has no profile.' }
      // Nobody has shown that another address is his.
      if (email && email !== user.email)
        return { status: 'ERROR', text: 'The email address cannot be changed.' }
      const name = textOf(profile.name)
      if (Math.max(email.length, name.length) > longestName)
        return { status: 'ERROR', text: 'The name or email address is too long.' }
      if (info.passwordPersistingModeEnum === 'SetNew') {
        const isConfirmed =
          !user.password ||
          (await services.guessPassword(user.email, remoteAddress, () =>
            isPassword(textOf(info.passwordConfirmation), user.password),
          ))
        if (!isConfirmed) return { status: 'ERROR', text: 'Password confirmation failed.' }
        if (!isNewPassword(newPassword))
          return { status: 'ERROR', text: 'This password does not meet the rules.' }
        user.password = await hashPassword(newPassword)
        endOtherSessions(services, user.id, runId)
      }
      const fileHash = form.short(recordOf(profile.photo).fileHash)
      Object.assign(user, {
        name,
        photo: fileHash ? { fileHash } : {},
        modifiedAt: Date.now(),
      })
      return ok
    }),

    'DELETE deleteAccount': session(async ({ data, user }, services) => {
      if (user.active !== 'Approved') return refusal('A guest has no account.')
      if (data.delay !== 'now') {
        user.deleteAfter = Date.now() + deletionDelay
        return {}
      }
      await removeAccount(user, services)
      return {}
    }),

    'POST cancelDeleteAccount': session(({ user }) => {
      user.deleteAfter = 0
    }),

    'GET getFile': sendUpload,

    'GET searchWithFilters': administrator(({ data }, { state }) => listUsers(state, data)),

    'GET collectUsersStatistics': administrator(({ data }, { state }) => collectStatistics(state, data)),

    'GET email': administrator(({ data }, { state }) => {
      const found = findAccountByEmail(state, textOf(data.email))
      return found ? describeForAdministrators(state, found) : {}
    }),
  },
}
