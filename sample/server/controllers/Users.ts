import { FormValidators } from '@/session/FormValidators'
import { sendUploadedFile } from '../files/sendUploadedFile'
import { copyDefaultCompilations } from '../documents/copyDefaultCompilations'
import {
  allowAnyone,
  createRefusal,
  requireAdministrator,
  requireSession,
  type Controller,
} from '../rest/Controller'
import { asText } from '../rest/fields'
import { consumeAccountTask, findAccountTask, isTaskExpired } from '../sessions/accountTasks'
import { buildUserRecord, type UserRecord } from '../sessions/createSession'
import { deleteAccount } from '../sessions/deleteAccount'
import { endSessions } from '../sessions/endSessions'
import { findAccount, findAccountByEmail, isRegisteredUser } from '../sessions/findAccount'
import { getOrCreateGuest } from '../sessions/getOrCreateGuest'
import { collectUserStatistics, listUsers, toUserForAdministrator } from '../sessions/listUsers'
import { hashPassword, isValidNewPassword } from '../sessions/passwords'
import { printEmailWithLink } from '../sessions/printEmailWithLink'
import {
  confirmRegistration,
  findRegistration,
  MAX_NAME_LENGTH,
  saveRegistration,
} from '../sessions/registrations'
import { isForOtherUser, saveOtherUser } from '../sessions/saveOtherUser'
import { saveOwnProfile } from '../sessions/saveOwnProfile'

/** For requests of which the client only reads the `status`. */
const ok = { status: 'OK' }
const failed = { status: 'ERROR' }
const DELETION_DELAY = 30 * 24 * 60 * 60 * 1000
const emailedTaskTypes = ['RegisterUserProfile', 'ResetPassword']

const toProfileResponse = (userProfileInfo: Omit<UserRecord, 'sync'>) => ({
  userProfileInfo,
  userProfileStatus: { hasPassword: userProfileInfo.hasPassword },
})

/** Registration, passwords, profiles and deletion of accounts. */
export const Users: Controller = {
  path: 'rest/user',
  actions: {
    'POST userregistration': allowAnyone(async ({ data, runId, user }, { state }) => {
      // The server no longer knows the guest. A new account would not contain the guest's work.
      if (runId && !user) return createRefusal('This session has ended.')
      const email = asText(data.email).trim()
      const name = asText(data.name)
      const password = asText(data.password)
      if (!FormValidators.isEmail(email) || !isValidNewPassword(password)) return failed
      if (findAccountByEmail(state, email)) return failed
      if (Math.max(email.length, name.length) > MAX_NAME_LENGTH) return failed
      const { id: userId } = getOrCreateGuest(state, user)
      saveRegistration(state, { userId, email, name, password: await hashPassword(password) })
      return ok
    }),

    /** Requests an email with a link that confirms the address or leads to a new password. */
    'POST registeremail': allowAnyone(({ data, user, clientUrl }, services) => {
      const { state } = services
      const taskType = asText(data.taskType)
      if (!emailedTaskTypes.includes(taskType)) return createRefusal('This type of email does not exist.')
      const enteredEmail = asText(data.userEmail).trim()
      // For a registered user, `userregistration` has created a guest without a session.
      const guestId = user && !isRegisteredUser(user) ? user.id : undefined
      const registration = findRegistration(state, guestId, enteredEmail)
      const account = findAccountByEmail(state, enteredEmail)
      // The email goes to the stored address, not to the entered one. They can be different addresses that are equal in
      // lower case: the Kelvin sign becomes a "k".
      const { userId, to } =
        taskType === 'ResetPassword'
          ? { userId: account?.id, to: account?.email }
          : { userId: registration?.userId, to: registration?.email }
      // The response is the same for an unknown address, so that it does not reveal who has an account.
      if (!userId || !to) return ok
      printEmailWithLink(services, clientUrl, { to, taskType, userId, registrationId: registration?.id })
      return ok
    }),

    /** Handles a click on the link in an email: confirms the email address, or allows a new password. */
    'POST confirm': allowAnyone(async ({ data, runId }, services) => {
      const { state } = services
      const task = findAccountTask(state, data.taskConfirmationHashCode)
      if (!task) return createRefusal('This link is not valid.')
      const { taskType } = task
      const registration = state.registrations.find(({ id }) => id === task.registrationId)
      // The link for choosing a new password can be opened again until a password has been saved. An email address is
      // confirmed only once, even if the user has got several emails with a link.
      const isDone =
        taskType === 'ResetPassword'
          ? task.status === 'Used'
          : task.status !== 'Open' || registration?.isConfirmed
      if (isDone) return { data: { taskType, status: 'Processed' } }
      if (isTaskExpired(task)) return { data: { taskType, status: 'Expired' } }
      if (taskType === 'RegisterUserProfile') {
        if (!confirmRegistration(state, registration)) {
          return createRefusal('This email address can no longer be confirmed.')
        }
        // Ends sessions that were opened with the guest's id alone. From now on, a password is necessary.
        endSessions(services, task.userId, runId)
        await copyDefaultCompilations(task.userId, services)
      }
      task.status = 'Confirmed'
      return { data: { taskType, status: 'Confirm' } }
    }),

    'POST resetpassword': allowAnyone(async ({ data }, services) => {
      const { state } = services
      const password = asText(data.password)
      if (!isValidNewPassword(password)) return failed
      const userId = consumeAccountTask(state, data.taskConfirmationHashCode, 'ResetPassword')
      const account = findAccount(state, userId)
      if (!account) return failed
      account.password = await hashPassword(password)
      endSessions(services, account.id)
      return ok
    }),

    'GET profile': requireSession(async ({ data, user }, { documents, state }) => {
      if (data.id === user.id) return toProfileResponse(await buildUserRecord(user, documents))
      const otherUser = user.adminRole && findAccount(state, data.id)
      if (!otherUser) return createRefusal('This is the profile of another user.')
      return toProfileResponse(toUserForAdministrator(state, otherUser))
    }),

    'POST persistuserprofile': requireSession(async (request, services) => {
      if (!isForOtherUser(request)) return saveOwnProfile(request, services)
      return request.user.adminRole
        ? saveOtherUser(request, services)
        : createRefusal('Only administrators can do this.')
    }),

    'DELETE deleteAccount': requireSession(async ({ data, user }, services) => {
      if (!isRegisteredUser(user)) return createRefusal('Guests have no account.')
      if (data.delay !== 'now') {
        user.deleteAfter = Date.now() + DELETION_DELAY
        return {}
      }
      await deleteAccount(user, services)
      return {}
    }),

    'POST cancelDeleteAccount': requireSession(({ user }) => {
      user.deleteAfter = 0
    }),

    /** Needs no session: see `sendUploadedFile`. */
    'GET getFile': sendUploadedFile,

    'GET searchWithFilters': requireAdministrator(({ data }, { state }) => listUsers(state, data)),

    'GET collectUsersStatistics': requireAdministrator(({ data }, { state }) =>
      collectUserStatistics(state, data),
    ),

    'GET email': requireAdministrator(({ data }, { state }) => {
      const match = findAccountByEmail(state, asText(data.email))
      return match ? toUserForAdministrator(state, match) : {}
    }),
  },
}
