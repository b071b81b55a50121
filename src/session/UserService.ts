import type { Context } from '@/core/configuration/Context'
import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import { firstVisit } from '@/core/firstVisit'
import { getLogger } from '@/core/logging/Logger'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { isNetworkError } from '@/core/isNetworkError'
import { uuid } from '@/core/utilities/identifiers'
import { agentService } from '@/data/agent/agentService'
import { getFileUrl } from '@/data/attachments'
import type { HttpResponse } from '@/data/fetchResponse'
import { HttpFailure } from '@/data/HttpFailure'
import { requestOrThrow } from '@/data/requestOrThrow'
import { RestClient } from '@/data/RestClient'
import { flushSavedSets } from '@/data/savedSet'
import { GoogleAnalyticsUtils } from '@/platform/analytics/GoogleAnalyticsUtils'
import type { AuthResult } from '@/session/AuthResult'
import { AuthTypes } from '@/session/AuthTypes'
import { createConfigInfo } from '@/session/createConfigInfo'
import { endedSessions } from '@/session/endedSessions'
import type { ProfilePersistingInfo } from '@/session/ProfilePersistingInfo'
import { storedSession } from '@/session/storedSession'
import type { UserRecord } from '@/session/UserProfile'

type ServerContext = Pick<Context, 'parameters' | 'serverUrl'>
type AgentOptions = Parameters<typeof agentService.setCredentials>[1]

/** What is sent to sign in. The other fields depend on the way to sign in. */
export interface LoginRecord {
  /** The provider, such as "google". */
  state?: string
  /** The id of this device's guest, whom the server turns into the user of a new account. */
  userId?: string
  [field: string]: unknown
}

interface SignInResponse extends Omit<AuthResult, 'status' | 'message'> {
  message?: string
}

export interface RegistrationRecord {
  email: string
  name: string
  password: string
  confirm: true
}

type TaskType = 'RegisterUserProfile' | 'ResetPassword'

/** The server's response to the code of an emailed link. `data` is missing if the server does not know the code. */
export interface ConfirmResult {
  data?: { taskType: TaskType; status: 'Confirm' | 'Processed' | 'Expired' }
  message?: string
}

/** `status` is "OK", or "ERROR" with the reason in `text`. */
export interface StatusResponse {
  status?: string
  text?: string
  /** True if another account has this email address. */
  emailAlredyIsUsed?: boolean
}

interface ProfileResponse {
  userProfileInfo?: UserRecord
  userProfileStatus?: { hasPassword?: boolean }
}

interface LogoutOptions {
  /** Also deletes documents that the server has not received yet. */
  discard?: boolean
  /** Called when the session has ended, before other tabs reload. */
  beforeTabsReload?: () => void
}

interface SignInOptions {
  /**
   * Called when the server has accepted the sign-in, before the new user's documents are opened. If it returns `false`,
   * the new session is not used.
   */
  beforeAuth?: (user: UserRecord) => Promise<unknown> | boolean
  /**
   * Whether the account gets the work of this device's guest. Only true if the user has started the sign-in on this
   * device: a link could lead to another person's account.
   */
  withGuestWork?: boolean
}

/** The action of the server's `Session` controller that starts a guest session. */
const SKIP_LOGIN = 'skiplogin'
const SESSION_CHECK_TIMEOUT_MS = 30_000

const logger = getLogger('UserService')
let context: ServerContext

function getSignInStatus({ active }: UserRecord): AuthResult['status'] {
  const isGuestAllowed = context.parameters.userManagementSettings.accessNotAutorizedUser
  const isGuest = active === ApprovalStatuses.UNKNOWN
  return active === ApprovalStatuses.APPROVED || (isGuest && isGuestAllowed) ? 'loggedIn' : 'pendingLogIn'
}

/** Passes the user to the agent. If this fails, the session continues without documents on the device. */
async function setAgentUser({ sync, ...user }: UserRecord, options?: AgentOptions): Promise<void> {
  try {
    // `UserProfile.create` replaces a missing `sync` with null, which the agent does not accept.
    await agentService.setCredentials({ ...user, ...(sync && { sync }) }, options)
  } catch (error) {
    logger.fatal(`Error while initializing User service. Error: ${error}`)
  }
}

/**
 * Requests a session. Returns undefined if the server refuses it or the request fails. With a password, a failed
 * request throws instead, so that the form can tell a lost connection from a wrong password.
 */
async function requestSession(record: LoginRecord, action: string): Promise<SignInResponse | undefined> {
  const isPasswordSignIn = action === AuthTypes.EMAIL
  // Some servers refuse a wrong password with one of these statuses. That must not count as a lost connection.
  const refusalStatuses = isPasswordSignIn ? [401, 403] : []
  try {
    const login = { ...record, configInfo: createConfigInfo(context.parameters) }
    const options = { expectedStatuses: refusalStatuses }
    const { data } = await RestClient.restRequest<SignInResponse>('post', 'Session', action, login, options)
    return data
  } catch (error) {
    logger.error('Error authenticating user', error)
    const isPasswordRefused = error instanceof HttpFailure && refusalStatuses.includes(error.request.status)
    if (isPasswordSignIn && !isPasswordRefused) throw error
    return undefined
  }
}

function trackSignIn({ state = AuthTypes.EMAIL }: LoginRecord, isSignUp: boolean): void {
  const category = isSignUp ? 'SignUp' : 'Login'
  GoogleAnalyticsUtils.trackEvent(
    category,
    'auth',
    `${state.charAt(0).toUpperCase()}${state.slice(1)}_${category}`,
  )
}

/** Requests an email with a link to confirm a new account or to choose a new password. */
const requestEmailWithLink = (userEmail: string, taskType: TaskType): Promise<HttpResponse<StatusResponse>> =>
  RestClient.restRequest('post', 'Users', 'registeremail', {
    userEmail,
    taskType,
    applicationUrl: context.parameters.clientReaderUrl,
    isDevice: false,
  })

/** Stores a new session and opens the user's documents. Does nothing if the session is incomplete. */
async function onAuth(
  sessionId: string,
  user: UserRecord,
  runId: string,
  withGuestWork = false,
): Promise<void> {
  if (!sessionId || !runId || !user.userId) return
  storedSession.save({ profile: user, SID: sessionId, runId })
  if (user.sync) await setAgentUser(user, { startWithInitData: true, withGuestWork })
}

/**
 * Starts a session for a user or guest, and opens their documents. Returns undefined if the sign-in was refused or
 * failed. With a password, a failed request throws instead.
 */
async function authenticate(
  record: LoginRecord,
  action: string,
  { beforeAuth, withGuestWork }: SignInOptions = {},
): Promise<AuthResult | undefined> {
  const isGuest = action === SKIP_LOGIN
  const response = await requestSession(record, action)
  if (!response?.sessionId || !response.user) return undefined
  const { sessionId, runId, user, isRegistered, isNewUser } = response
  // Saves the guest's latest changes first, because the account gets only what is in the guest's documents.
  if (!isGuest) await flushSavedSets()
  if ((await beforeAuth?.(user)) === false) return undefined
  if (!isGuest) {
    UnifiedSettingService.preferRemoteSettings()
    firstVisit.end()
  }
  await onAuth(sessionId, user, runId, withGuestWork)
  // An emailed link signs in only users who have just confirmed their registration.
  const isSignUp = isNewUser === true || action === AuthTypes.HASHCODE
  if (!isGuest) trackSignIn(record, isSignUp)
  return { status: getSignInStatus(user), message: '', user, runId, sessionId, isRegistered, isNewUser }
}

/**
 * Closes the documents on this device, and deletes them unless the user is a guest. If they cannot be deleted now, they
 * are deleted when another user signs in.
 */
async function endAgentSession(isGuest: boolean, options?: { discard?: boolean }): Promise<void> {
  try {
    await agentService.logout(isGuest, options)
  } catch (error) {
    logger.error(`The documents on the device were not cleared: ${error}`)
  }
}

/** Requests for sessions and accounts. */
export const UserService = {
  async init(newContext: ServerContext): Promise<void> {
    context = newContext
  },

  /** Opens the documents of the user whose session is stored on this device. */
  async initAgentUser(): Promise<void> {
    if (storedSession.getSessionId()) await setAgentUser(storedSession.getProfile())
  },

  setAgentUser,
  authenticate,
  onAuth,
  endAgentSession,

  /** Starts a guest session. If `isStillWanted` returns false when the server has responded, it is not used. */
  async skipLogin(isStillWanted?: () => boolean): Promise<AuthResult | undefined> {
    const userId = storedSession.getGuestId() || uuid()
    storedSession.setGuestId(userId)
    return authenticate({ userId }, SKIP_LOGIN, { beforeAuth: isStillWanted })
  },

  /** Registers a user and requests the email that confirms the address. */
  async registerUser(registration: RegistrationRecord): Promise<HttpResponse<StatusResponse>> {
    const userId = storedSession.getGuestId()
    const record = userId ? { ...registration, userId } : registration
    const response = await RestClient.restRequest<StatusResponse>('post', 'Users', 'userregistration', record)
    // Throws only a part of the response, because it also contains the request with the password.
    if (response.data?.status !== 'OK') throw { status: response.status, data: response.data }
    // The new account gets the id of this device's guest, so the next guest needs another one.
    storedSession.setGuestId(null)
    return requestEmailWithLink(registration.email, 'RegisterUserProfile')
  },

  /** Returns the URL at which the server forwards the user to a provider, who sends them back to `returnUrl`. */
  getOAuthURI(provider: string, returnUrl = location.href): string {
    const entry = `${context.serverUrl}${context.parameters.EpubConfig.oauthPath}`
    const returnURI = encodeURIComponent(returnUrl)
    return `${entry}${entry.includes('?') ? '&' : '?'}provider=${provider}&returnURI=${returnURI}`
  },

  /** Sends the code of an emailed link, and returns what the link is for and whether it is still valid. */
  confirmAuthorizedTask: (
    taskConfirmationHashCode: string,
    confirm?: string,
  ): Promise<HttpResponse<ConfirmResult>> =>
    RestClient.restRequest('post', 'Users', 'confirm', { taskConfirmationHashCode, confirm }),

  /** Requests an email with a link for choosing a new password. */
  resetPasswordTask: (email: string): Promise<HttpResponse<StatusResponse>> =>
    requestEmailWithLink(email, 'ResetPassword'),

  /** Saves the new password. `taskConfirmationHashCode` is the code of the emailed link. */
  resetPassword: (
    password: string,
    taskConfirmationHashCode: string,
  ): Promise<HttpResponse<StatusResponse>> =>
    RestClient.restRequest('post', 'Users', 'resetpassword', { password, taskConfirmationHashCode }),

  /**
   * Ends the session on the server and on this device, and closes the user's documents, which makes other tabs reload.
   * With `isStrict`, it throws if the server refuses, and the user stays signed in. After any other error, the session
   * ends only on this device, and `endedSessions` ends it on the server later.
   */
  async logout(
    isStrict = true,
    isGuest = false,
    { beforeTabsReload, ...options }: LogoutOptions = {},
  ): Promise<void> {
    const SID = storedSession.getSessionId()
    try {
      await RestClient.restRequest('delete', 'Session', '', { SID })
    } catch (error) {
      if (isStrict && !isNetworkError(error)) {
        logger.error('The server has not ended the session', error)
        throw error
      }
      logger.warn('The session will be ended on the server later', error)
      if (SID) endedSessions.add(SID)
    }
    storedSession.clearSession()
    beforeTabsReload?.()
    await endAgentSession(isGuest, options)
  },

  getUserPhoto: (fileHash: string): string => getFileUrl('Users', fileHash),

  persistUserProfile: (record: {
    profile: UserRecord
    profilePersistingInfo: ProfilePersistingInfo
  }): Promise<HttpResponse<StatusResponse>> =>
    RestClient.restRequest('post', 'Users', 'persistuserprofile', {
      ...record,
      applicationUrl: `${context.parameters.clientReaderUrl}#/`,
    }),

  getUserProfileById: async (id: string): Promise<ProfileResponse> =>
    (await RestClient.restRequest<ProfileResponse | null>('get', 'Users', 'profile', { id })).data || {},

  /** The session is identified by the run id in the URL of the request. */
  checkSessionByRunId: (): Promise<HttpResponse<{ valid?: boolean } | null>> =>
    RestClient.restRequest('get', 'Session', 'checkSession', undefined, {
      timeout: SESSION_CHECK_TIMEOUT_MS,
    }),

  async deleteAccount(delay: string): Promise<HttpResponse<{ message?: string } | null>> {
    const response = await RestClient.restRequest<{ message?: string } | null>(
      'delete',
      'Users',
      'deleteAccount',
      { delay },
    )
    if (response.data?.message) throw new Error(response.data.message)
    return response
  },

  cancelDeleteAccount: (): Promise<HttpResponse> => requestOrThrow('post', 'Users', 'cancelDeleteAccount'),
}
