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
import { clearSettingsAndStorage, clearUserData } from '@/session/clearUserData'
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

// There are three kinds of sessions. `UserStore/isAuthenticated` is true for all of them, and these getters of
// `UserStore` tell them apart:
//
// - A registered user has signed in: `isLoggedIn`.
// - A guest has a session on the server: `isGuestUser`.
// - A guest has only `localFakeSession`, because the server has not responded: `isGuestUser` and `isLocalFakeSession`.

/** Without `sessionId` and `runId`, there is no session. */
interface SessionData {
  user?: UserRecord
  sessionId?: string
  runId?: string
}

const logger = getLogger('UserStore')

/** Returns the URL of the open book at the current reading position, or undefined if no book is open. */
function findReaderUrl(store: AppStore): string | undefined {
  const isReader = store.getters['ContextStore/appState'] === RouteNames.PRESENT_PUBLICATION
  if (!isReader || !hasStoreModule(store, 'OpenParameterStore')) return undefined
  if (store.getters['OpenParameterStore/getPublicationType'] !== PublicationTypes.BOOK) return undefined
  const position = store.getters['ProgressStore/getReadingArea']?.serialize() ?? 'para_1'
  return providerReturnUrl.addParameter(location.href, 'paraId', position)
}

/** Ends the session of another user who is still signed in, and deletes their data from this device. */
async function signOutOtherUser(store: AppStore, { id }: UserRecord): Promise<void> {
  const { getters } = store
  if (!getters['UserStore/isLoggedIn'] || getters['UserStore/getUserId'] === id) return
  await drafts.saveForUser(getters['UserStore/getUser'])
  // The new user must be able to sign in even if the server refuses to end the old session.
  const isStrict = false
  const isGuest = false
  await UserService.logout(isStrict, isGuest, { beforeTabsReload: () => clearSettingsAndStorage(store) })
  await clearUserData(store)
}

/**
 * Signs in with a provider's response. The account takes over the notes and books of this device's guest. If the user
 * has no account yet, the server turns the guest into the user of a new one.
 */
async function authenticateByProvider(
  store: AppStore,
  loginInfo: LoginRecord,
): Promise<AuthResult | undefined> {
  const guestId = storedSession.getGuestId()
  const record = guestId ? { ...loginInfo, userId: guestId } : loginInfo
  const result = await UserService.authenticate(record, AuthTypes.OAUTH, {
    beforeAuth: (user) => signOutOtherUser(store, user),
    withGuestWork: true,
  })
  const isGuestRegistered = guestId && result?.user.id === guestId
  if (isGuestRegistered) storedSession.setGuestId(null)
  return result
}

/** Actions of `UserStore` that start or restore a session. */
export const signInActions = {
  /**
   * Restores the stored session. When the application starts, it does not await this action, so the session must be
   * restored before `dispatch` returns.
   */
  async fillUserFromDb(store: AppStore): Promise<void> {
    const user = storedSession.getProfile()
    const session = { sessionId: storedSession.getSessionId(), runId: storedSession.getRunId() }
    // A session without its user is not restored, because the catalogue would wait for the user for ever.
    await store.dispatch('UserStore/fillUserStore', {
      user,
      ...(user.id && isApprovedOrGuest(user) && session),
    })
  },
  /** Sets the user and the session in the store, and copies them to cookies. */
  async fillUserStore(store: AppStore, { user = {}, sessionId, runId }: SessionData): Promise<void> {
    store.commit('UserStore/setUser', user)
    store.commit('UserStore/setSession', sessionId)
    store.commit('UserStore/setRunId', runId)
    store.commit('UserStore/setAssessmentBannerVisibility', storedSession.isAssessmentBannerVisible())
    if (runId && user.id) sessionCookies.write(runId, user)
  },
  /** Starts a session that the server has already created. The application does not use this action. */
  async fillServerUser(store: AppStore, result: AuthResult): Promise<void> {
    await store.dispatch('UserStore/fillUserStore', result)
    await UserService.onAuth(result.sessionId, result.user, result.runId)
  },
  /** Ends the session in the store if it belongs to the given user. The application does not use this action. */
  async clearServerUser(store: AppStore, server?: { user?: UserRecord }): Promise<void> {
    const id = server?.user?.id
    if (!id || id !== store.getters['UserStore/getUserId']) return
    await store.dispatch('UserStore/fillUserStore', { user: {} })
  },
  /** Asks the server whether the session is still valid. */
  validateUserSession: (_store: AppStore): Promise<HttpResponse<{ valid?: boolean } | null>> =>
    UserService.checkSessionByRunId(),

  /** Starts a guest session for a visitor who has no session, if the application allows that. */
  async guestAutoLoginIfNeed(store: AppStore): Promise<void> {
    const { getters } = store
    if (!getters['ContextStore/isNeedAutoLogin'] || getters['UserStore/isAuthenticated']) return
    await store.dispatch('UserStore/skipLogin')
    // If the device is still online, only the response was lost, and a second request may succeed.
    const isResponseLost = getters['UserStore/isLocalFakeSession'] && getters['ContextStore/isOnline']
    if (isResponseLost) await store.dispatch('UserStore/skipLogin')
  },
  /** Starts a guest session, or `localFakeSession` if the server does not respond. */
  async skipLogin(store: AppStore): Promise<AuthResult['status']> {
    // Whether a guest session is still needed. The page is already usable, so the user can sign in before the response
    // arrives.
    const isStillWanted = (): boolean => !store.getters['UserStore/isLoggedIn']
    // Checked before the request, because `UserService.skipLogin` stores a guest id.
    const isFirstVisit = !storedSession.getGuestId() && !storedSession.getProfile().id
    const result = (await UserService.skipLogin(isStillWanted)) ?? localFakeSession
    if (!isStillWanted()) return 'loggedIn'
    if (isFirstVisit) firstVisit.begin()
    await store.dispatch('UserStore/fillUserStore', result)
    if (result.user.id) storedSession.setGuestId(result.user.id)
    return result.status
  },
  /** Rejects with undefined if the email address or password is wrong. */
  async loginByEmail(
    store: AppStore,
    { loginInfo }: { loginInfo?: { userName: string; password: string } },
  ): Promise<AuthResult['status']> {
    const beforeAuth = (user: UserRecord): Promise<void> => signOutOtherUser(store, user)
    const options = { beforeAuth, withGuestWork: true }
    const result = loginInfo && (await UserService.authenticate(loginInfo, AuthTypes.EMAIL, options))
    if (!result) return Promise.reject()
    await store.dispatch('UserStore/fillUserStore', result)
    return result.status
  },
  /** Opens the page of the provider, which sends the user back to the application. */
  async loginOauth(store: AppStore, { provider }: { provider: string }): Promise<void> {
    if (provider !== AuthTypes.GOOGLE && provider !== AuthTypes.FACEBOOK) {
      logger.error(`Unknown login type - ${provider}`)
      return
    }
    const context: ConnectContext | null = store.getters['ManagePopupStore/getPopupContext'](
      PopupNames.CONNECT,
    )
    const url = context?.returnUrl ?? findReaderUrl(store) ?? location.href
    goToUrl(UserService.getOAuthURI(provider, providerReturnUrl.addCode(url)))
  },
  /**
   * Signs in with a provider's response. The caller must be sure that this browser has requested it, because the account
   * gets the work of this device's guest.
   */
  async performOauthLogin(
    store: AppStore,
    { loginInfo }: { loginInfo: LoginRecord },
  ): Promise<SignInOutcome> {
    const result = await authenticateByProvider(store, loginInfo)
    if (!result) throw new Error('Get empty authResult: the sign-in was refused')
    await store.dispatch('UserStore/fillUserStore', result)
    const { status, isRegistered, isNewUser } = result
    return { status, isRegistered, isNewUser }
  },
  /**
   * Signs in with the code of an emailed link that has confirmed a registration. Unlike the other actions, it does not
   * sign out another user first, because it is only called while no registered user is signed in.
   */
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
  ): Promise<HttpResponse<StatusResponse>> => UserService.registerUser(registrationInfo),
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
