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

type UserContext = Pick<Context, 'parameters' | 'serverUrl'>
type AgentOptions = Parameters<typeof agentService.setCredentials>[1]

/** What a form, or a link, knows of who signs in. */
export interface LoginRecord {
  /** The provider. */
  state?: string
  /** The guest who becomes the account's user. */
  userId?: string
  [field: string]: unknown
}

interface SignInAnswer extends Omit<AuthResult, 'status' | 'message'> {
  message?: string
}

export interface RegistrationRecord {
  email: string
  name: string
  password: string
  confirm: true
}

/** `data` is missing when the server does not know the code. */
export interface ConfirmResult {
  data?: { taskType: TaskType; status: 'Confirm' | 'Processed' | 'Expired' }
  message?: string
}

/** "OK", or a refusal with its reason. */
export interface StatusResponse {
  status?: string
  text?: string
  /** Another user has the address. */
  emailAlredyIsUsed?: boolean
}

interface ProfileAnswer {
  userProfileInfo?: UserRecord
  userProfileStatus?: { hasPassword?: boolean }
}

type TaskType = 'RegisterUserProfile' | 'ResetPassword'

const SKIP_LOGIN = 'skiplogin'
const SESSION_CHECK_TIMEOUT = 30_000

const logger = getLogger('UserService')
let context: UserContext

function getStatus({ active }: UserRecord): AuthResult['status'] {
  const isGuestAllowed = context.parameters.userManagementSettings.accessNotAutorizedUser
  const isGuest = active === ApprovalStatuses.UNKNOWN
  return active === ApprovalStatuses.APPROVED || (isGuest && isGuestAllowed) ? 'loggedIn' : 'pendingLogIn'
}

/** A session without documents on the device is better than none. */
async function setAgentUser({ sync, ...user }: UserRecord, options?: AgentOptions): Promise<void> {
  try {
    await agentService.setCredentials({ ...user, ...(sync && { sync }) }, options)
  } catch (error) {
    logger.fatal(`Error while initializing User service. Error: ${error}`)
  }
}

/** Whoever has typed a password learns whether it was refused, which some servers say with a status. */
async function requestSession(record: LoginRecord, action: string): Promise<SignInAnswer | undefined> {
  const isTyped = action === AuthTypes.EMAIL
  const answers = isTyped ? [401, 403] : []
  try {
    const login = { ...record, configInfo: createConfigInfo(context.parameters) }
    return (await RestClient.restRequest<SignInAnswer>('post', 'Session', action, login, { answers })).data
  } catch (error) {
    logger.error('Error authenticating user', error)
    const isRefused = error instanceof HttpFailure && answers.includes(error.request.status)
    if (isTyped && !isRefused) throw error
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

const requestTask = (userEmail: string, taskType: TaskType): Promise<HttpResponse<StatusResponse>> =>
  RestClient.restRequest('post', 'Users', 'registeremail', {
    userEmail,
    taskType,
    applicationUrl: context.parameters.clientReaderUrl,
    isDevice: false,
  })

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

interface LogoutOptions {
  discard?: boolean
  /** When the session has ended, and before other tabs load again. */
  beforeTabs?: () => void
}

interface SignInOptions {
  /** When the server has accepted, and before the new user's documents are opened; `false` leaves the session unused. */
  beforeAuth?: (user: UserRecord) => Promise<unknown> | boolean
  /** Only for a sign-in by hand: what the guest of this device has made becomes this account's. */
  withGuestWork?: boolean
}

/** A refused sign-in gives nothing. Only one with a password fails, when the server could not be asked. */
async function authenticate(
  record: LoginRecord,
  action: string,
  { beforeAuth, withGuestWork }: SignInOptions = {},
): Promise<AuthResult | undefined> {
  const answer = await requestSession(record, action)
  if (!answer?.sessionId || !answer.user) return undefined
  const { sessionId, runId, user, isRegistered, isNewUser } = answer
  // What the guest has read must stand among his own documents before they can come along.
  if (action !== SKIP_LOGIN) await flushSavedSets()
  if ((await beforeAuth?.(user)) === false) return undefined
  if (action !== SKIP_LOGIN) {
    UnifiedSettingService.preferRemoteSettings()
    firstVisit.end()
  }
  await onAuth(sessionId, user, runId, withGuestWork)
  if (action !== SKIP_LOGIN) trackSignIn(record, isNewUser === true || action === AuthTypes.HASHCODE)
  return { status: getStatus(user), message: '', user, runId, sessionId, isRegistered, isNewUser }
}

/** Leaves what cannot be cleared to the next owner's start, which clears it too. */
async function endAgentSession(isGuest: boolean, options?: { discard?: boolean }): Promise<void> {
  try {
    await agentService.logout(isGuest, options)
  } catch (error) {
    logger.error(`The documents on the device were not cleared: ${error}`)
  }
}

/** The one way to the server's sessions and accounts. */
export const UserService = {
  async init(started: UserContext): Promise<void> {
    context = started
  },

  async initAgentUser(): Promise<void> {
    if (storedSession.getSessionId()) await setAgentUser(storedSession.getProfile())
  },

  setAgentUser,
  authenticate,
  onAuth,
  endAgentSession,

  async skipLogin(isStillNeeded?: () => boolean): Promise<AuthResult | undefined> {
    const userId = storedSession.getGuestId() || uuid()
    storedSession.setGuestId(userId)
    return authenticate({ userId }, SKIP_LOGIN, { beforeAuth: isStillNeeded })
  },

  async registration(registration: RegistrationRecord): Promise<HttpResponse<StatusResponse>> {
    const userId = storedSession.getGuestId()
    const record = userId ? { ...registration, userId } : registration
    const response = await RestClient.restRequest<StatusResponse>('post', 'Users', 'userregistration', record)
    // The response itself also holds what was sent.
    if (response.data?.status !== 'OK') throw { status: response.status, data: response.data }
    storedSession.setGuestId(null)
    return requestTask(registration.email, 'RegisterUserProfile')
  },

  getOAuthURI(provider: string, returnUrl = location.href): string {
    const entry = `${context.serverUrl}${context.parameters.EpubConfig.oauthPath}`
    const returnURI = encodeURIComponent(returnUrl)
    return `${entry}${entry.includes('?') ? '&' : '?'}provider=${provider}&returnURI=${returnURI}`
  },

  confirmAuthorizedTask: (
    taskConfirmationHashCode: string,
    confirm?: string,
  ): Promise<HttpResponse<ConfirmResult>> =>
    RestClient.restRequest('post', 'Users', 'confirm', { taskConfirmationHashCode, confirm }),

  resetPasswordTask: (email: string): Promise<HttpResponse<StatusResponse>> =>
    requestTask(email, 'ResetPassword'),

  resetPassword: (
    password: string,
    taskConfirmationHashCode: string,
  ): Promise<HttpResponse<StatusResponse>> =>
    RestClient.restRequest('post', 'Users', 'resetpassword', { password, taskConfirmationHashCode }),

  /** Without `isStrict`, and without a network, the device forgets the session before the server hears of it. */
  async logout(
    isStrict = true,
    isGuest = false,
    { beforeTabs, ...options }: LogoutOptions = {},
  ): Promise<void> {
    const SID = storedSession.getSessionId()
    try {
      await RestClient.restRequest('delete', 'Session', '', { SID })
    } catch (error) {
      if (isStrict && !isNetworkError(error)) {
        logger.error('Error on log-out', error)
        throw error
      }
      logger.warn('The server does not know of the log-out', error)
      if (SID) endedSessions.add(SID)
    }
    storedSession.clearSession()
    beforeTabs?.()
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

  getUserProfileById: async (id: string): Promise<ProfileAnswer> =>
    (await RestClient.restRequest<ProfileAnswer | null>('get', 'Users', 'profile', { id })).data || {},

  /** The address of the request names the session. */
  checkSessionByRunId: (): Promise<HttpResponse<{ valid?: boolean } | null>> =>
    RestClient.restRequest('get', 'Session', 'checkSession', undefined, { timeout: SESSION_CHECK_TIMEOUT }),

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

  cancelDeleteAccount: (): Promise<HttpResponse> =>
    RestClient.restRequest('post', 'Users', 'cancelDeleteAccount'),
}
