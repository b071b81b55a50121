import { allowAnyone, createRefusal, type Controller } from '../rest/Controller'
import { copyDefaultCompilations } from '../documents/copyDefaultCompilations'
import { asText } from '../rest/fields'
import { parsers } from '../rest/parsers'
import type { Services } from '../Services'
import { consumeAccountTask } from '../sessions/accountTasks'
import { createSession, type CreatedSession } from '../sessions/createSession'
import { findAccount, findAccountByEmail } from '../sessions/findAccount'
import { isCorrectPassword } from '../sessions/passwords'
import { getOrCreateGuest } from '../sessions/getOrCreateGuest'

interface SignIn extends CreatedSession {
  isRegistered: boolean
  isNewUser: boolean
}

async function signIn(services: Services, userId: string | undefined, isNewUser = false): Promise<SignIn> {
  return { ...(await createSession(services, userId)), isRegistered: isNewUser, isNewUser }
}

/** The account behind a provider's token. A new one is made from the guest who signs in, so that he keeps his notes. */
function providerAccount(
  { state }: Services,
  provider: string,
  runId: string,
  userId: unknown,
): [string, boolean] {
  const existing = state.accounts.find(({ providers }) => providers.includes(provider))
  if (existing) return [existing.id, false]
  const account = getOrCreateGuest(state, runId, (guestId) => guestId === userId)
  const name = 'Sample Reader'
  const email = `reader@${provider.toLowerCase()}.example`
  Object.assign(account, { active: 'Approved', providers: [provider], name, email, modifiedAt: Date.now() })
  return [account.id, true]
}

export const Session: Controller = {
  path: 'rest/session',
  actions: {
    'POST skiplogin': allowAnyone(({ data }, services) => {
      const asked = parsers.shortText(data.userId) ?? ''
      const known = findAccount(services.state, asked)
      // An id opens a guest's session and nothing else.
      const isTaken = known?.active === 'Approved' || services.state.removedIds.includes(asked)
      const guestId = isTaken ? undefined : asked || undefined
      return signIn(services, guestId, !known)
    }),

    'POST email': allowAnyone(async ({ data, remoteAddress }, services) => {
      const email = asText(data.userName)
      const find = () => findAccountByEmail(services.state, email)
      const isRight = await services.checkPassword(email, remoteAddress, () =>
        isCorrectPassword(asText(data.password), find()?.password),
      )
      const account = find()
      return account && isRight ? signIn(services, account.id) : createRefusal('Wrong email or password.')
    }),

    'POST hashcode': allowAnyone(({ data }, services) => {
      const userId = consumeAccountTask(services.state, data.taskConfirmationHashCode, 'RegisterUserProfile')
      return userId === undefined
        ? createRefusal('This link has already been used.')
        : signIn(services, userId, true)
    }),

    'POST oauth': allowAnyone(async ({ data, runId }, services) => {
      const { providerTokens } = services.state
      const given = data.access_token ?? data.identityToken
      const place = providerTokens.findIndex(({ token }) => token === given)
      const [used] = place < 0 ? [] : providerTokens.splice(place, 1)
      if (!used) return createRefusal('The provider does not know this token.')
      const [userId, isNewUser] = providerAccount(services, used.provider, runId, data.userId)
      if (isNewUser) await copyDefaultCompilations(userId, services)
      return signIn(services, userId, isNewUser)
    }),

    'DELETE ': allowAnyone(({ data }, { state }) => {
      state.sessions = state.sessions.filter(({ sessionId }) => sessionId !== data.SID)
    }),

    'GET checkSession': allowAnyone(({ runId }, { state }) => ({
      valid: state.sessions.some((session) => session.runId === runId),
    })),
  },
}
