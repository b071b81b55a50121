import { PopupNames } from '@/core/constants/navigation/PopupNames'
import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { firstVisit } from '@/core/firstVisit'
import { getLogger } from '@/core/logging/Logger'
import { hasStoreModule, type AppStore } from '@/core/store'
import { drafts } from '@/data/drafts'
import type { HttpResponse } from '@/data/fetchResponse'
import type { AuthResult, SignInOutcome } from '@/session/AuthResult'
import { AuthTypes } from '@/session/AuthTypes'
import { clearUserData, clearUserStorage } from '@/session/clearUserData'
import { goToUrl } from '@/session/goToUrl'
import { localFakeSession } from '@/session/localFakeSession'
import { sessionCookies } from '@/session/sessionCookies'
import type { ConnectContext } from '@/session/signIn/ConnectContext'
import { providerReturnUrl } from '@/session/signIn/providerReturnUrl'
import { storedSession } from '@/session/storedSession'
import { isApprovedOrGuest, type UserRecord } from '@/session/UserProfile'
import {
  UserService,
  type ConfirmResult,
  type LoginRecord,
  type RegistrationRecord,
  type StatusResponse,
} from '@/session/UserService'

interface FilledSession {
  user?: UserRecord
  sessionId?: string
  runId?: string
}

const logger = getLogger('UserStore')

/** Brings the reader back to the paragraph that he is reading. */
function getReturnAddress(store: AppStore): string | undefined {
  const isReader = store.getters['ContextStore/appState'] === RouteNames.PRESENT_PUBLICATION
  if (!isReader || !hasStoreModule(store, 'OpenParameterStore')) return undefined
  if (store.getters['OpenParameterStore/getPublicationType'] !== PublicationTypes.BOOK) return undefined
  const place = store.getters['ProgressStore/getReadingArea']?.serialize() ?? 'para_1'
  return providerReturnUrl.addParameter(location.href, 'paraId', place)
}

/** Who signs in while somebody else still is finds nothing of him, as after a log-out. */
async function endOtherUser(store: AppStore, { id }: UserRecord): Promise<void> {
  const { getters } = store
  if (!getters['UserStore/isLoggedIn'] || getters['UserStore/getUserId'] === id) return
  await drafts.saveForUser(getters['UserStore/getUser'])
  await UserService.logout(false, false, { beforeTabs: () => clearUserStorage(store) })
  await clearUserData(store)
}

/** Tells the server of this device's guest, so that his notes and books go into the account. */
async function signInWithGuest(
  store: AppStore,
  loginInfo: LoginRecord,
  isRequestedHere: boolean,
): Promise<AuthResult | undefined> {
  // An answer that was not asked for here may lead into a stranger's account.
  const guestId = isRequestedHere ? storedSession.getGuestId() : null
  const record = guestId ? { ...loginInfo, userId: guestId } : loginInfo
  const result = await UserService.authenticate(record, AuthTypes.OAUTH, {
    beforeAuth: (user) => endOtherUser(store, user),
    withGuestWork: isRequestedHere,
  })
  if (guestId && result?.user.id === guestId) storedSession.setGuestId(null)
  return result
}

/** The actions of `UserStore` that begin or restore a session. */
export const signInActions = {
  /** Done when `dispatch` returns: the start goes on without waiting for it. */
  async fillUserFromDb(store: AppStore): Promise<void> {
    const user = storedSession.getProfile()
    const session = { sessionId: storedSession.getSessionId(), runId: storedSession.getRunId() }
    // A session of nobody is none: the catalogue would wait for its user for ever.
    await store.dispatch('UserStore/fillUserStore', {
      user,
      ...(user.id && isApprovedOrGuest(user) && session),
    })
  },
  async fillUserStore(store: AppStore, { user = {}, sessionId, runId }: FilledSession): Promise<void> {
    store.commit('UserStore/setUser', user)
    store.commit('UserStore/setSession', sessionId)
    store.commit('UserStore/setRunId', runId)
    store.commit('UserStore/setAssessmentBannerVisibility', storedSession.isAssessmentBannerVisible())
    if (runId && user.id) sessionCookies.write(runId, user)
  },
  async fillServerUser(store: AppStore, result: AuthResult): Promise<void> {
    await store.dispatch('UserStore/fillUserStore', result)
    await UserService.onAuth(result.sessionId, result.user, result.runId)
  },
  async clearServerUser(store: AppStore, server?: { user?: UserRecord }): Promise<void> {
    const id = server?.user?.id
    if (!id || id !== store.getters['UserStore/getUserId']) return
    await store.dispatch('UserStore/fillUserStore', { user: {} })
  },
  validateUserSession: (_store: AppStore): Promise<HttpResponse<{ valid?: boolean } | null>> =>
    UserService.checkSessionByRunId(),

  async guestAutoLoginIfNeed(store: AppStore): Promise<void> {
    const { getters } = store
    if (!getters['ContextStore/isNeedAutoLogin'] || getters['UserStore/isAuthenticated']) return
    await store.dispatch('UserStore/skipLogin')
    // The server is there, and only its answer was lost.
    const isAnswerLost = getters['UserStore/isLocalFakeSession'] && getters['ContextStore/isOnline']
    if (isAnswerLost) await store.dispatch('UserStore/skipLogin')
  },
  async skipLogin(store: AppStore): Promise<AuthResult['status']> {
    // The page does not wait for a slow server: its reader may have signed in by now.
    const isStillNeeded = (): boolean => !store.getters['UserStore/isLoggedIn']
    const isNew = !storedSession.getGuestId() && !storedSession.getProfile().id
    const result = (await UserService.skipLogin(isStillNeeded)) ?? localFakeSession
    if (!isStillNeeded()) return 'loggedIn'
    if (isNew) firstVisit.begin()
    await store.dispatch('UserStore/fillUserStore', result)
    if (result.user.id) storedSession.setGuestId(result.user.id)
    return result.status
  },
  async loginByEmail(
    store: AppStore,
    { loginInfo }: { loginInfo?: { userName: string; password: string } },
  ): Promise<AuthResult['status']> {
    const beforeAuth = (user: UserRecord): Promise<void> => endOtherUser(store, user)
    const options = { beforeAuth, withGuestWork: true }
    const result = loginInfo && (await UserService.authenticate(loginInfo, AuthTypes.EMAIL, options))
    if (!result) return Promise.reject()
    await store.dispatch('UserStore/fillUserStore', result)
    return result.status
  },
  /** Leaves the application; the provider sends the user back. */
  async loginOauth(store: AppStore, { provider }: { provider: string }): Promise<void> {
    if (provider !== AuthTypes.GOOGLE && provider !== AuthTypes.FACEBOOK) {
      logger.error(`Unknown login type - ${provider}`)
      return
    }
    const context: ConnectContext | null = store.getters['ManagePopupStore/getPopupContext'](
      PopupNames.CONNECT,
    )
    const address = context?.returnUrl ?? getReturnAddress(store) ?? location.href
    goToUrl(UserService.getOAuthURI(provider, providerReturnUrl.addCode(address)))
  },
  async performOauthLogin(
    store: AppStore,
    { loginInfo, isRequestedHere = true }: { loginInfo: LoginRecord; isRequestedHere?: boolean },
  ): Promise<SignInOutcome> {
    const result = await signInWithGuest(store, loginInfo, isRequestedHere)
    if (!result) throw new Error('Get empty authResult: the sign-in was refused')
    await store.dispatch('UserStore/fillUserStore', result)
    const { status, isRegistered, isNewUser } = result
    return { status, isRegistered, isNewUser }
  },
  async loginByHashcode(
    store: AppStore,
    { taskConfirmationHashCode }: { taskConfirmationHashCode: string },
  ): Promise<AuthResult> {
    const isGuest = store.getters['UserStore/isGuestUser']
    const result = await UserService.authenticate({ taskConfirmationHashCode }, AuthTypes.HASHCODE, {
      beforeAuth: () => UserService.endAgentSession(isGuest),
    })
    if (!result) return Promise.reject()
    await store.dispatch('UserStore/fillUserStore', result)
    return result
  },

  register: (
    _store: AppStore,
    { registrationInfo }: { registrationInfo: RegistrationRecord },
  ): Promise<HttpResponse<StatusResponse>> => UserService.registration(registrationInfo),
  confirmTask: (
    _store: AppStore,
    task: { taskConfirmationHashCode: string; confirm?: string },
  ): Promise<HttpResponse<ConfirmResult>> =>
    UserService.confirmAuthorizedTask(task.taskConfirmationHashCode, task.confirm),
  resetPassword: (
    _store: AppStore,
    task: { password: string; taskConfirmationHashCode: string },
  ): Promise<HttpResponse<StatusResponse>> =>
    UserService.resetPassword(task.password, task.taskConfirmationHashCode),
}
