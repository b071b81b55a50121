import { allowAnyone, createRefusal, type Controller } from '../rest/Controller'
import { copyDefaultCompilations } from '../documents/copyDefaultCompilations'
import { asText } from '../rest/fields'
import { parsers } from '../rest/parsers'
import type { Services } from '../Services'
import { consumeAccountTask } from '../sessions/accountTasks'
import { createSession, type CreatedSession } from '../sessions/createSession'
import { findAccount, findAccountByEmail, isRegisteredUserId } from '../sessions/findAccount'
import { getOrCreateGuest } from '../sessions/getOrCreateGuest'
import { isCorrectPassword } from '../sessions/passwords'
import type { Account } from '../state/SampleState'

/** `isRegistered` and `isNewUser` are always equal: whether the user has just registered, or the guest is new. */
interface SignInResponse extends CreatedSession {
  isRegistered: boolean
  isNewUser: boolean
}

async function signIn(
  services: Services,
  userId: string | undefined,
  isNewUser = false,
): Promise<SignInResponse> {
  return { ...(await createSession(services, userId)), isRegistered: isNewUser, isNewUser }
}

/** Returns the account that uses this sign-in provider. If there is none, registers this guest or a new one. */
function findOrCreateProviderAccount(
  { state }: Services,
  provider: string,
  guest: Account | undefined,
): { id: string; isNewUser: boolean } {
  const existing = state.accounts.find(({ providers }) => providers.includes(provider))
  if (existing) return { id: existing.id, isNewUser: false }
  const account = getOrCreateGuest(state, guest)
  const name = 'Sample Reader'
  const email = `reader@${provider.toLowerCase()}.example`
  Object.assign(account, { active: 'Approved', providers: [provider], name, email, modifiedAt: Date.now() })
  return { id: account.id, isNewUser: true }
}

/** Signing in and out. */
export const Session: Controller = {
  path: 'rest/session',
  actions: {
    /**
     * Opens the session of a guest. The client has chosen the guest's id, and keeps it on the device. The server
     * creates the guest at the first request.
     */
    'POST skiplogin': allowAnyone(({ data }, services) => {
      const sentId = parsers.shortText(data.userId) ?? ''
      const { state } = services
      // A registered user needs a password, and the id of a deleted account must not be used again.
      const isBlocked = isRegisteredUserId(state, sentId) || state.removedIds.includes(sentId)
      const guestId = isBlocked ? undefined : sentId || undefined
      return signIn(services, guestId, !findAccount(state, guestId))
    }),

    'POST email': allowAnyone(async ({ data, remoteAddress }, services) => {
      const email = asText(data.userName)
      // The account is searched for again after the check, because it can change in the seconds that the check may
      // take.
      const findUser = () => findAccountByEmail(services.state, email)
      const isCorrect = await services.checkPassword(email, remoteAddress, () =>
        isCorrectPassword(asText(data.password), findUser()?.password),
      )
      const account = findUser()
      return account && isCorrect ? signIn(services, account.id) : createRefusal('Wrong email or password.')
    }),

    /** Signs the user in after the email address was confirmed. */
    'POST hashcode': allowAnyone(({ data }, services) => {
      const userId = consumeAccountTask(services.state, data.taskConfirmationHashCode, 'RegisterUserProfile')
      return userId === undefined
        ? createRefusal('This link has already been used.')
        : signIn(services, userId, true)
    }),

    /** Signs the user in with the token of a sign-in provider, which can be used once. */
    'POST oauth': allowAnyone(async ({ data, user }, services) => {
      const { providerTokens } = services.state
      // The name of the field depends on the provider, and on how the user has signed in there.
      const sentToken = data.access_token ?? data.identityToken
      const providerToken = providerTokens.find(({ token }) => token === sentToken)
      if (!providerToken) return createRefusal('The sign-in token is unknown or was used before.')
      providerTokens.splice(providerTokens.indexOf(providerToken), 1)
      const { provider } = providerToken
      // The client sends no user id if the account should not get the work of this guest.
      const guest = user?.id === data.userId ? user : undefined
      const { id, isNewUser } = findOrCreateProviderAccount(services, provider, guest)
      if (isNewUser) await copyDefaultCompilations(id, services)
      return signIn(services, id, isNewUser)
    }),

    /** Signs the user out. */
    'DELETE ': allowAnyone(({ data }, { state }) => {
      state.sessions = state.sessions.filter(({ sessionId }) => sessionId !== data.SID)
    }),

    'GET checkSession': allowAnyone(({ runId }, { state }) => ({
      valid: state.sessions.some((session) => session.runId === runId),
    })),
  },
}
