import { FormValidators } from '@/session/FormValidators'
import { sendUploadedFile } from '../files/sendUploadedFile'
import { copyDefaultCompilations } from '../documents/copyDefaultCompilations'
import {
  requireAdministrator,
  allowAnyone,
  createRefusal,
  requireSession,
  type Controller,
} from '../rest/Controller'
import { asRecord, asText } from '../rest/fields'
import { parsers } from '../rest/parsers'
import { findAccountTask, isTaskExpired, consumeAccountTask } from '../sessions/accountTasks'
import { buildUserRecord } from '../sessions/createSession'
import { endOtherSessions } from '../sessions/endOtherSessions'
import { findAccount, findAccountByEmail } from '../sessions/findAccount'
import { hashPassword, isCorrectPassword } from '../sessions/passwords'
import { confirmRegistration, findRegistration, saveRegistration } from '../sessions/registrations'
import { collectUserStatistics, toUserForAdministrator, listUsers } from '../sessions/listUsers'
import { printEmailWithLink } from '../sessions/printEmailWithLink'
import { isForOtherUser, saveOtherUser } from '../sessions/saveOtherUser'
import { deleteAccount } from '../sessions/deleteAccount'
import { getOrCreateGuest } from '../sessions/getOrCreateGuest'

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
    'POST userregistration': allowAnyone(async ({ data, runId, user }, { state }) => {
      // What he has read would not come along.
      if (runId && !user) return createRefusal('This session has ended.')
      const email = asText(data.email).trim()
      const name = asText(data.name)
      const password = asText(data.password)
      if (!FormValidators.isEmail(email) || !isNewPassword(password)) return failed
      if (findAccountByEmail(state, email)) return failed
      if (Math.max(email.length, name.length) > longestName) return failed
      const { id: userId } = getOrCreateGuest(state, runId)
      saveRegistration(state, { userId, email, name, password: await hashPassword(password) })
      return ok
    }),

    'POST registeremail': allowAnyone(({ data, runId, clientUrl: clientAddress }, services) => {
      const { state } = services
      const typed = asText(data.userEmail).trim()
      const taskType = asText(data.taskType)
      const guestId = state.sessions.find((open) => open.runId === runId)?.userId
      const registration = findRegistration(state, guestId, typed)
      const account = findAccountByEmail(state, typed)
      // Another address may read as the same: a Kelvin sign is a "K" in lower case.
      const [userId, to] =
        taskType === 'ResetPassword'
          ? [account?.id, account?.email]
          : [registration?.userId, registration?.email]
      if (!mailedTasks.includes(taskType)) return createRefusal('There is no email of this kind.')
      // The same answer for an unknown address: nobody learns here who has an account.
      if (!userId || !to) return ok
      printEmailWithLink(services, clientAddress, { to, taskType, userId, registrationId: registration?.id })
      return ok
    }),

    'POST confirm': allowAnyone(async ({ data, runId }, services) => {
      const { state } = services
      const task = findAccountTask(state, data.taskConfirmationHashCode)
      if (!task) return createRefusal('This link is not valid.')
      const { taskType } = task
      const registration = state.registrations.find(({ id }) => id === task.registrationId)
      // Who has only looked at the way to a new password may come again.
      const isDone =
        taskType === 'ResetPassword'
          ? task.status === 'Used'
          : task.status !== 'Open' || registration?.isConfirmed
      if (isDone) return { data: { taskType, status: 'Processed' } }
      if (isTaskExpired(task)) return { data: { taskType, status: 'Expired' } }
      if (taskType === 'RegisterUserProfile') {
        if (!confirmRegistration(state, registration))
          return createRefusal('This email address can no longer be confirmed.')
        endOtherSessions(services, task.userId, runId)
        await copyDefaultCompilations(task.userId, services)
      }
      task.status = 'Confirmed'
      return { data: { taskType, status: 'Confirm' } }
    }),

    'POST resetpassword': allowAnyone(async ({ data }, services) => {
      const { state } = services
      const password = asText(data.password)
      const userId =
        isNewPassword(password) && consumeAccountTask(state, data.taskConfirmationHashCode, 'ResetPassword')
      const account = findAccount(state, userId)
      if (!account) return failed
      account.password = await hashPassword(password)
      endOtherSessions(services, account.id, '')
      return ok
    }),

    'GET profile': requireSession(async ({ data, user }, { documents, state }) => {
      if (data.id !== user.id) {
        const other = user.adminRole && findAccount(state, data.id)
        if (!other) return createRefusal('This is the profile of another user.')
        const userProfileInfo = toUserForAdministrator(state, other)
        return { userProfileInfo, userProfileStatus: { hasPassword: userProfileInfo.hasPassword } }
      }
      const userProfileInfo = await buildUserRecord(user, documents)
      return { userProfileInfo, userProfileStatus: { hasPassword: userProfileInfo.hasPassword } }
    }),

    'POST persistuserprofile': requireSession(async (request, services) => {
      const { data, user, runId, remoteAddress } = request
      if (isForOtherUser(request)) {
        return user.adminRole
          ? saveOtherUser(request, services)
          : createRefusal('Only administrators can do this.')
      }
      const profile = asRecord(data.profile)
      const info = asRecord(data.profilePersistingInfo)
      const email = asText(profile.email).trim()
      const newPassword = asText(info.newPassword)
      if (user.active !== 'Approved') return { status: 'ERROR', text: 'A guest has no profile.' }
      // Nobody has shown that another address is his.
      if (email && email !== user.email)
        return { status: 'ERROR', text: 'The email address cannot be changed.' }
      const name = asText(profile.name)
      if (Math.max(email.length, name.length) > longestName)
        return { status: 'ERROR', text: 'The name or email address is too long.' }
      if (info.passwordPersistingModeEnum === 'SetNew') {
        const isConfirmed =
          !user.password ||
          (await services.checkPassword(user.email, remoteAddress, () =>
            isCorrectPassword(asText(info.passwordConfirmation), user.password),
          ))
        if (!isConfirmed) return { status: 'ERROR', text: 'Password confirmation failed.' }
        if (!isNewPassword(newPassword))
          return { status: 'ERROR', text: 'This password does not meet the rules.' }
        user.password = await hashPassword(newPassword)
        endOtherSessions(services, user.id, runId)
      }
      const fileHash = parsers.shortText(asRecord(profile.photo).fileHash)
      Object.assign(user, {
        name,
        photo: fileHash ? { fileHash } : {},
        modifiedAt: Date.now(),
      })
      return ok
    }),

    'DELETE deleteAccount': requireSession(async ({ data, user }, services) => {
      if (user.active !== 'Approved') return createRefusal('A guest has no account.')
      if (data.delay !== 'now') {
        user.deleteAfter = Date.now() + deletionDelay
        return {}
      }
      await deleteAccount(user, services)
      return {}
    }),

    'POST cancelDeleteAccount': requireSession(({ user }) => {
      user.deleteAfter = 0
    }),

    'GET getFile': sendUploadedFile,

    'GET searchWithFilters': requireAdministrator(({ data }, { state }) => listUsers(state, data)),

    'GET collectUsersStatistics': requireAdministrator(({ data }, { state }) =>
      collectUserStatistics(state, data),
    ),

    'GET email': requireAdministrator(({ data }, { state }) => {
      const found = findAccountByEmail(state, asText(data.email))
      return found ? toUserForAdministrator(state, found) : {}
    }),
  },
}
