import type { Context } from '@/core/configuration/Context'
import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import { getLogger } from '@/core/logging/Logger'
import type { StoredDocument } from '@/core/StoredDocument'
import { PromiseUtils, type Deferred } from '@/core/utilities/PromiseUtils'
import { AgentErrorTypes } from '@/data/agent/AgentErrorTypes'
import { createFailure, describeFailure } from '@/data/agent/agentFailures'
import { AgentTools } from '@/data/agent/AgentTools'
import { agentStorage } from '@/data/agent/agentStorage'
import type { AgentUser } from '@/data/agent/createLoginInfo'
import type { RunResult } from '@/data/agent/DataFlow'
import { LocalDb } from '@/data/agent/LocalDb'
import { findOfflineHandler } from '@/data/agent/OfflineControllerTable'
import { createFakeAjaxResponse, type ServiceResponse } from '@/data/ServiceResponse'
import { runInQueue } from '@/data/documents/documentQueues'
import { RestClient } from '@/data/RestClient'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

/** The user's documents, as the server sends them to a new device. */
type Dump = { doc: StoredDocument }[]

export interface CredentialsOptions {
  /** Opens the databases again, even if the agent is turned off in the configuration. */
  forceInitConnection?: boolean
  /** Loads the user's documents from the server before the replication starts. */
  startWithInitData?: boolean
  /**
   * With `startWithInitData`: the account also gets the work of the last guest on this device. Must be false for
   * sign-in links, which may come from a stranger. What the same user did as a guest is always included.
   */
  withGuestWork?: boolean
}

export interface SyncOutcome {
  /** Whether the replication in both directions is complete. */
  synced: boolean
  /** Whether the document server is unreachable, or the replication still continues. */
  progressEvent: boolean
  isOnline: boolean
}

interface Opening {
  user: AgentUser
  finished: Promise<void>
}

/** In ms. */
const MAX_SYNC_TIME = 10000
/** In ms. After this time, requests no longer wait for the databases to open, or for the next user to sign in. */
const MAX_OPENING_TIME = 30000

const logger = getLogger('agentService')

/** What the configuration allows: answering requests from the documents on the device, and replicating them. */
let configuredState = { enabled: false, _sync_enabled: false }
const createInitialState = () => ({
  ...configuredState,
  userAuthenticated: false,
  storageInitialized: false,
})
/** `enabled` can differ from the configuration: credentials can turn the agent on, and errors turn it off. */
let state = createInitialState()
/**
 * Resolves when the latest user's databases are open and filled, or when opening them takes too long. Requests wait for
 * it.
 */
let databasesReady: Promise<void> = Promise.resolve()
let latestOpening: Opening | undefined
/**
 * Set from a sign-out until the next user's credentials are set, which resolves it. Requests can thereby wait for that
 * user.
 */
let userChange: Deferred | undefined
/**
 * `hasEnded` is true during the sign-out. After that, or as soon as the next user has signed in, there is a new object.
 * Requests keep the object to notice that their user has signed out.
 */
let session = { hasEnded: false }

/**
 * On a slow connection, the documents of an account can take minutes. What the user does in the meantime would be lost if
 * they closed the page, so requests continue without the documents. The replication merges them later.
 */
const limitWaiting = (task: Promise<void>): Promise<void> =>
  Promise.race([task, PromiseUtils.wait(MAX_OPENING_TIME)])

const isReady = (): boolean => state.enabled && state.userAuthenticated && state.storageInitialized

function init(context: Context): void {
  const { enabled, _sync_enabled } = context.parameters.agent
  configuredState = { enabled, _sync_enabled }
  state = createInitialState()
  agentStorage.init(context)
}

/**
 * Waits until the databases are open. If the user changes in the meantime, waits for those of the new user. Throws if
 * the request would save there what the last user has changed.
 */
async function waitForDatabases(method: string): Promise<void> {
  const sessionOfRequest = session
  const checkSession = (): void => {
    const isChange = method.toUpperCase() !== 'GET'
    if (isChange && sessionOfRequest.hasEnded)
      throw createFailure(403, 'signed_out', 'The user has signed out')
  }
  checkSession()
  await userChange?.promise
  let awaited: Promise<void>
  do {
    awaited = databasesReady
    await awaited
  } while (awaited !== databasesReady)
  checkSession()
}

/**
 * Returns whether the device can answer the request. Waits until the databases are open. Otherwise the request would go
 * to the server, which may not have the newest documents.
 */
async function isAllowRequest(method: string, controller: string, action: string): Promise<boolean> {
  await waitForDatabases(method)
  const hasHandler = Boolean(findOfflineHandler(method, controller, action))
  const isAllowed = isReady() && hasHandler
  if (!isAllowed) {
    const { enabled, userAuthenticated, storageInitialized } = state
    const agent = `enabled: ${enabled} userAuthenticated: ${userAuthenticated} storageInitialized: ${storageInitialized}`
    logger.info(
      `${agent} isExist: ${hasHandler} method: ${method} controller: ${controller} action: ${action}`,
    )
  }
  return isAllowed
}

async function localRequest(
  method: string,
  controller: string,
  action: string,
  data: unknown,
): Promise<ServiceResponse> {
  const request = `${method.toUpperCase()} ${controller}/${action}`
  logger.trace(`Offline request ${request}`)
  await waitForDatabases(method)
  try {
    const handler = findOfflineHandler(method, controller, action)
    if (!handler) throw new Error(`No function answers ${request} offline`)
    const { userRW, query, userId, destroyLocalDB } = LocalDb
    const documentContext = { userRW: userRW(), query: query(), owner: userId ?? '', destroyLocalDB }
    // A request can change several documents. `waitForQueues` must wait for the whole request, so it gets its own
    // queue.
    const answer = await runInQueue(`request ${AgentTools.guid()}`, () => handler(data, documentContext))
    return createFakeAjaxResponse()(answer)
  } catch (error) {
    // A missing document is not an error, because the server may have it.
    const log = (error as Error).name === 'not_found' ? logger.info : logger.error
    log(` response failed ${request}`, describeFailure(error))
    throw error
  }
}

async function fetchDump(action: string): Promise<Dump | undefined> {
  // After years of use, the documents have tens of megabytes. On a slow connection, they need more than the usual time.
  const options = { filePurpose: 'reading' } as const
  try {
    const { data } = await RestClient.restRequest<Dump>('get', 'Couch', action, undefined, options)
    if (!Array.isArray(data)) throw new Error('The response is not a list')
    return data
  } catch (error) {
    logger.error(`Couldn't get init data from the server: ${(error as Error).message}`)
    return undefined
  }
}

const getInitData = (): Promise<Dump | undefined> => fetchDump('getInitDump')

/**
 * Loads the account's documents from the server, and then merges the work of guests with them. If some documents
 * could not be loaded, the guest work waits until the next start.
 */
async function fillWithInitData(isCurrent: () => boolean, hasGuestWork: boolean): Promise<void> {
  let hasFailed = false
  const requests = [getInitData(), fetchDump('getInitPublicationsDump')]
  for (const request of requests) {
    const dump = await request
    if (!isCurrent()) return
    if (!dump) hasFailed = true
    await agentStorage.fillStorage(dump)
  }
  if (hasGuestWork && !hasFailed) await agentStorage.mergeGuestWork()
}

/** After an error of the databases or the replication, requests go to the server until credentials are set again. */
function handleOpeningError(error: Error & { type?: string }): void {
  const isAgentError = Object.values<string | undefined>(AgentErrorTypes).includes(error.type)
  if (isAgentError) state.enabled = false
  const text = isAgentError
    ? `${error.type}: ${describeFailure(error)}`
    : `Unknown init error: ${error.message}`
  logger.fatal(text, { sendError: true })
}

const isSameUser = (user: AgentUser, other: AgentUser): boolean =>
  user.sync?.user === other.sync?.user && user.active === other.active

async function openDatabases(
  user: AgentUser,
  options: CredentialsOptions,
  previousOpening: Opening | undefined,
): Promise<void> {
  const { sync = {}, active } = user
  const { forceInitConnection, startWithInitData } = options
  const owner = sync.user ?? ''
  // Another user may sign in while this function is waiting. They must get neither the documents nor the credentials of
  // this user.
  const isCurrent = (): boolean => agentStorage.getOwner() === owner
  try {
    const isGuest = active === ApprovalStatuses.UNKNOWN
    const { initialized } = await agentStorage.initStorage(owner, isGuest, { forceInitConnection })
    if (!isCurrent()) return
    await agentStorage.setUserInfo(user)
    state.storageInitialized = initialized
    // During the start, the credentials of the same user are set several times. The later calls wait for the first
    // one, so that the documents are loaded only once.
    if (previousOpening && isSameUser(previousOpening.user, user)) await previousOpening.finished
    const hasGuestWork = await agentStorage.moveGuestWork(user)
    if (!isCurrent()) return
    if (startWithInitData || hasGuestWork) {
      const filling = fillWithInitData(isCurrent, hasGuestWork)
      // Requests wait for these documents, too.
      databasesReady = limitWaiting(filling.catch(() => undefined))
      await filling
    }
    const canSync = isCurrent() && state.enabled && state._sync_enabled
    const failure = canSync ? await agentStorage.startSync(sync) : undefined
    if (failure) throw failure
  } catch (error) {
    if (isCurrent()) handleOpeningError(error as Error)
  }
}

/** Resolves when the databases are open and filled, when this has failed, or after 30 seconds. */
async function setCredentials(user: AgentUser, options: CredentialsOptions = {}): Promise<void> {
  userChange?.resolve()
  if (session.hasEnded) session = { hasEnded: false }
  if (!user.sync) {
    logger.fatal(`Offline mode disabled due to invalid credentials userId: ${user.id}`)
    state.enabled = false
    return
  }
  state.enabled = configuredState.enabled || Boolean(options.forceInitConnection)
  state.userAuthenticated = true
  if (!state.enabled) return
  const opening = openDatabases(user, options, latestOpening)
  latestOpening = { user, finished: opening }
  databasesReady = limitWaiting(opening)
  await databasesReady
}

/** Returns whether the replication is complete in both directions. */
const isComplete = (result: RunResult): boolean =>
  result !== undefined &&
  !(result instanceof Error) &&
  [result.pull, result.push].every((part) => part?.ok && part.status === 'complete')

async function syncData(): Promise<SyncOutcome> {
  const outcome = { synced: false, progressEvent: false, isOnline: OnlineStatusMonitor.checkIsOnline() }
  if (!isReady() || !outcome.isOnline) return outcome

  const sync = async (): Promise<SyncOutcome> => {
    try {
      const results = await agentStorage.syncNow()
      return { ...outcome, synced: results.every(isComplete) }
    } catch (error) {
      const isUnreachable = (error as { status?: number }).status === 0
      if (isUnreachable) logger.warn(`get progress event warn: ${describeFailure(error)}`)
      else logger.error(`get error on sync data error: ${describeFailure(error)}`)
      return { ...outcome, progressEvent: isUnreachable }
    }
  }
  const timeout = PromiseUtils.wait(MAX_SYNC_TIME).then(() => ({ ...outcome, progressEvent: true }))
  return Promise.race([sync(), timeout])
}

/** Starts to replicate, but does not wait for the result. */
async function syncUserData(): Promise<void> {
  if (!state.enabled) return
  agentStorage
    .syncNow()
    .catch((error) => logger.warn(`Could not sync the user's documents: ${describeFailure(error)}`))
}

/** With `discard`, changes that have not been sent are deleted, too. This is for accounts that are deleted. */
async function logout(isGuest: boolean, options: { discard?: boolean } = {}): Promise<void> {
  await databasesReady
  if (!state.enabled || !state.userAuthenticated) return
  state = createInitialState()
  const endedSession = session
  endedSession.hasEnded = true
  // Requests wait for the next user, but not for ever. While offline, they need not wait, because not even a guest can
  // sign in.
  userChange = OnlineStatusMonitor.checkIsOnline() ? PromiseUtils.deferWait(MAX_OPENING_TIME) : undefined
  void userChange?.promise.then(() => (userChange = undefined))
  // While the documents of the account are still loading, the replication has not started. Without these credentials,
  // the changes could not be sent then.
  const credentials = configuredState._sync_enabled ? latestOpening?.user.sync : undefined
  try {
    await agentStorage.logout(isGuest, { ...options, credentials })
  } finally {
    // The next user can make changes before they have a session of their own. These changes wait for it.
    if (session === endedSession) session = { hasEnded: false }
  }
}

/** Answers requests from the user's documents. It is loaded by `agentService`. */
export const localAgent = {
  init,
  isWaitingForNextUser: (): boolean => userChange !== undefined,
  isAllowRequest,
  localRequest,
  setCredentials,
  syncData,
  syncUserData,
  logout,
  getInitData,
}
