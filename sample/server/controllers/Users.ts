import { anybody, refusal, session, type Controller } from '../rest/Controller'
import { recordOf, textOf } from '../rest/fields'
import { RestReply } from '../rest/RestReply'
import { parseAddress } from '../http/parseAddress'
import { RequestFailure } from '../http/RequestFailure'
import { findTask, isExpired, openTask, useTask } from '../sessions/accountTasks'
import { userRecord } from '../sessions/createSession'
import { findAccount, findAccountByEmail } from '../sessions/findAccount'
import { hashPassword, isPassword } from '../sessions/passwords'
import { removeAccount } from '../sessions/removeAccount'
import { takeGuest } from '../sessions/takeGuest'
import type { Account, SampleState } from '../state/SampleState'

const ok = { status: 'OK' }
const failed = { status: 'ERROR' }
const deletionDelay = 30 * 24 * 60 * 60 * 1000

/** In characters, of a name or an address. */
const longestName = 300

const findRegistration = ({ accounts }: SampleState, email: string): Account | undefined =>
  accounts.find(({ registration }) => registration?.email.toLowerCase() === email.toLowerCase())

export const Users: Controller = {
  path: 'rest/user',
  actions: {
    'POST userregistration': anybody(async ({ data, runId }, { state }) => {
      const email = textOf(data.email).trim()
      const name = textOf(data.name)
      const password = textOf(data.password)
      if (!email || !password || findAccountByEmail(state, email)) return failed
      if (Math.max(email.length, name.length) > longestName) return failed
      const account = takeGuest(state, runId, data.userId)
      // Whoever asks last for an address that nobody has confirmed gets the mail.
      const earlier = findRegistration(state, email)
      if (earlier) delete earlier.registration
      account.registration = { email, name, password: await hashPassword(password) }
      return ok
    }),

    'POST registeremail': anybody(({ data, origin }, { state, print }) => {
      const email = textOf(data.userEmail).trim()
      const taskType = textOf(data.taskType)
      const account =
        taskType === 'ResetPassword' ? findAccountByEmail(state, email) : findRegistration(state, email)
      // The same answer for an unknown address: nobody learns here who has an account.
      if (!account) return ok
      const { code } = openTask(state, account.id, taskType)
      const asked = parseAddress(textOf(data.applicationUrl))
      const client = asked?.origin === origin ? asked.origin + asked.pathname : `${origin}/`
      print(`Mail to ${email}, ${taskType}: ${client}#/?taskConfirmationHashCode=${code}&confirm=true`)
      return ok
    }),

    'POST confirm': anybody(({ data }, { state }) => {
      const task = findTask(state, data.taskConfirmationHashCode)
      if (!task) return refusal('Nobody knows this link.')
      const { taskType } = task
      if (task.status !== 'Open') return { data: { taskType, status: 'Processed' } }
      if (isExpired(task)) return { data: { taskType, status: 'Expired' } }
      task.status = 'Confirmed'
      const account = findAccount(state, task.userId)
      if (taskType === 'RegisterUserProfile' && account?.registration) {
        const { registration } = account
        Object.assign(account, { ...registration, active: 'Approved', registeredAt: Date.now() })
        delete account.registration
      }
      return { data: { taskType, status: 'Confirm' } }
    }),

    'POST resetpassword': anybody(async ({ data }, { state }) => {
      const password = textOf(data.password)
      const userId = password && useTask(state, data.taskConfirmationHashCode, 'ResetPassword')
      const account = findAccount(state, userId)
      if (!account) return failed
      account.password = await hashPassword(password)
      state.sessions = state.sessions.filter((open) => open.userId !== account.id)
      return ok
    }),

    'GET profile': session(async ({ data, user }, { documents }) => {
      if (data.id !== user.id) return refusal('This is the profile of another user.')
      const userProfileInfo = await userRecord(user, documents)
      return { userProfileInfo, userProfileStatus: { hasPassword: userProfileInfo.hasPassword } }
    }),

    'POST persistuserprofile': session(async ({ data, user }, { state }) => {
      const profile = recordOf(data.profile)
      const { passwordPersistingModeEnum, passwordConfirmation, newPassword, changeEmail } = recordOf(
        data.profilePersistingInfo,
      )
      const email = textOf(profile.email).trim()
      const holder = findAccountByEmail(state, email)
      if (user.active !== 'Approved') return { status: 'ERROR', text: 'A guest has no profile.' }
      if (holder && holder !== user) return { status: 'ERROR', text: 'This e-mail address is in use.' }
      const name = textOf(profile.name)
      if (Math.max(email.length, name.length) > longestName) return { status: 'ERROR', text: 'Too long.' }
      if (passwordPersistingModeEnum === 'SetNew') {
        const isConfirmed = !user.password || (await isPassword(textOf(passwordConfirmation), user.password))
        if (!isConfirmed) return { status: 'ERROR', text: 'Password confirmation failed.' }
        if (!textOf(newPassword)) return { status: 'ERROR', text: 'The new password is empty.' }
        user.password = await hashPassword(textOf(newPassword))
      }
      const fileHash = textOf(recordOf(profile.photo).fileHash)
      Object.assign(user, {
        name,
        email: changeEmail === true && email ? email : user.email,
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

    'GET getFile': anybody(async ({ data }, { state, uploads }) => {
      const upload = state.uploads.find(({ fileHash }) => fileHash === data.fileId)
      const bytes = upload && (await uploads.read(upload.fileHash))
      if (!bytes) throw new RequestFailure(400, 'There is no such picture.')
      return new RestReply({ 'Content-Type': upload.type, 'X-Content-Type-Options': 'nosniff' }, bytes)
    }),

    'GET searchWithFilters': session(() => ({ totalUsers: 0, users: [] })),

    'GET collectUsersStatistics': session(() => []),
  },
}
