import { anybody, refusal, type Controller } from '../rest/Controller'
import { giveDefaultCompilations } from '../documents/giveDefaultCompilations'
import { textOf } from '../rest/fields'
import { form } from '../rest/form'
import type { Services } from '../Services'
import { useTask } from '../sessions/accountTasks'
import { createSession, type CreatedSession } from '../sessions/createSession'
import { findAccount, findAccountByEmail } from '../sessions/findAccount'
import { isPassword } from '../sessions/passwords'
import { takeGuest } from '../sessions/takeGuest'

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
  const account = takeGuest(state, runId, (guestId) => guestId === userId)
  const name = 'Sample Reader'
  const email = `reader@${provider.toLowerCase()}.example`
  Object.assign(account, { active: 'Approved', providers: [provider], name, email, modifiedAt: Date.now() })
  return [account.id, true]
}

export const Session: Controller = {
  path: 'rest/session',
  actions: {
    'POST skiplogin': anybody(({ data }, services) => {
      const asked = form.short(data.userId) ?? ''
      const known = findAccount(services.state, asked)
      // An id opens a guest's session and nothing else.
      const isTaken = known?.active === 'Approved' || services.state.removedIds.includes(asked)
      const guestId = isTaken ? undefined : asked || undefined
      return signIn(services, guestId, !known)
    }),

    'POST email': anybody(async ({ data, remoteAddress }, services) => {
      const email = textOf(data.userName)
      const find = () => findAccountByEmail(services.state, email)
      const isRight = await services.guessPassword(email, remoteAddress, () =>
        isPassword(textOf(data.password), find()?.password),
      )
      const account = find()
      return account && isRight ? signIn(services, account.id) : refusal('Wrong email or password.')
    }),

    'POST hashcode': anybody(({ data }, services) => {
      const userId = useTask(services.state, data.taskConfirmationHashCode, 'RegisterUserProfile')
      return userId === undefined
        ? refusal('This link has already been used.')
        : signIn(services, userId, true)
    }),

    'POST oauth': anybody(async ({ data, runId }, services) => {
      const { providerTokens } = services.state
      const given = data.access_token ?? data.identityToken
      const place = providerTokens.findIndex(({ token }) => token === given)
      const [used] = place < 0 ? [] : providerTokens.splice(place, 1)
      if (!used) return refusal('The provider does not know this token.')
      const [userId, isNewUser] = providerAccount(services, used.provider, runId, data.userId)
      if (isNewUser) await giveDefaultCompilations(userId, services)
      return signIn(services, userId, isNewUser)
    }),

    'DELETE ': anybody(({ data }, { state }) => {
      state.sessions = state.sessions.filter(({ sessionId }) => sessionId !== data.SID)
    }),

    'GET checkSession': anybody(({ runId }, { state }) => ({
      valid: state.sessions.some((session) => session.runId === runId),
    })),
  },
}
