import type { Context } from '@/core/configuration/Context'
import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import { getLogger } from '@/core/logging/Logger'
import type { StoredDocument } from '@/core/StoredDocument'
import { PromiseUtils, type Deferred } from '@/core/utilities/PromiseUtils'
import { AgentErrorTypes } from '@/data/agent/AgentErrorTypes'
import { describeFailure } from '@/data/agent/agentFailures'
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

type Dump = { doc: StoredDocument }[]

export interface CredentialsOptions {
  /** Opens the databases anew, also when the configuration has turned the agent off. */
  forceInitConnection?: boolean
  /** Fills them from the server first. */
  startWithInitData?: boolean
  /**
   * With `startWithInitData`: also what the guest of this device has made becomes this account's. Only for a sign-in
   * by hand; a link may come from a stranger. What this very user has made as a guest comes along in any case.
   */
  withGuestWork?: boolean
}

export interface SyncOutcome {
  /** Both directions are done. */
  synced: boolean
  /** The document server was out of reach, or is not done yet. */
  progressEvent: boolean
  isOnline: boolean
}

interface Opening {
  user: AgentUser
  ended: Promise<void>
}

const SYNC_LIMIT = 10000
/** In ms. Databases that do not open keep no page waiting any longer. */
const OPENING_LIMIT = 30000

const logger = getLogger('agentService')

let configured = { enabled: false, _sync_enabled: false }
let state = { ...configured, userAuthenticated: false, storageInitialized: false }
let initialisation: Promise<void> = Promise.resolve()
let latest: Opening | undefined
/** Between two users: ends with the credentials of the next one. */
let change: Deferred | undefined

const resetState = (): void => {
  state = { ...configured, userAuthenticated: false, storageInitialized: false }
}

const isReady = (): boolean => state.enabled && state.userAuthenticated && state.storageInitialized

function init(context: Context): void {
  const { enabled, _sync_enabled } = context.parameters.agent
  configured = { enabled, _sync_enabled }
  resetState()
  agentStorage.init(context)
}

/** Also when somebody else comes meanwhile, whose databases are opened then. */
async function whenOpened(): Promise<void> {
  let awaited: Promise<void>
  await change?.promise
  do {
    awaited = initialisation
    await awaited
  } while (awaited !== initialisation)
}

/** Waits for the databases that are being opened: the server knows nothing of what they hold. */
async function isAllowRequest(method: string, controller: string, action: string): Promise<boolean> {
  await whenOpened()
  const isExist = Boolean(findOfflineHandler(method, controller, action))
  const isAllowed = isReady() && isExist
  if (!isAllowed) {
    const { enabled, userAuthenticated, storageInitialized } = state
    const agent = `enabled: ${enabled} userAuthenticated: ${userAuthenticated} storageInitialized: ${storageInitialized}`
    logger.info(`${agent} isExist: ${isExist} method: ${method} controller: ${controller} action: ${action}`)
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
  await whenOpened()
  try {
    const handler = findOfflineHandler(method, controller, action)
    if (!handler) throw new Error(`no handler for ${request}`)
    const { userRW, query, userId, destroyLocalDB } = LocalDb
    const place = { userRW: userRW(), query: query(), owner: userId ?? '', destroyLocalDB }
    // A request may change several documents: whoever waits for changes waits for all of them.
    const answer = await runInQueue(`request ${AgentTools.guid()}`, () => handler(data, place))
    return createFakeAjaxResponse()(answer)
  } catch (error) {
    // What the device does not hold the server may have.
    const report = (error as Error).name === 'not_found' ? logger.info : logger.error
    report(` response failed ${request}`, describeFailure(error))
    throw error
  }
}

async function requestDump(action: string): Promise<Dump | undefined> {
  try {
    const { data } = await RestClient.restRequest<Dump>('get', 'Couch', action)
    if (!Array.isArray(data)) throw new Error('The answer is no list')
    return data
  } catch (error) {
    logger.error(`Couldn't get init data from the server: ${(error as Error).message}`)
    return undefined
  }
}

const getInitData = (): Promise<Dump | undefined> => requestDump('getInitDump')

/** What guests have made follows when everything of the account is there, else with the next start. */
async function fillWithInitData(isCurrent: () => boolean, hasGuestWork: boolean): Promise<void> {
  let isComplete = true
  for (const request of [getInitData(), requestDump('getInitPublicationsDump')]) {
    const dump = await request
    if (!isCurrent()) return
    isComplete &&= dump !== undefined
    await agentStorage.fillStorage(dump)
  }
  if (hasGuestWork && isComplete) await agentStorage.mergeGuestWork()
}

function reportOpeningFailure(error: Error & { type?: string }): void {
  const isTyped = Object.values<string | undefined>(AgentErrorTypes).includes(error.type)
  if (isTyped) state.enabled = false
  const text = isTyped ? `${error.type}: ${describeFailure(error)}` : `Unknown init error: ${error.message}`
  logger.fatal(text, { sendError: true })
}

const isSameOwner = (one: AgentUser, other: AgentUser): boolean =>
  one.sync?.user === other.sync?.user && one.active === other.active

async function openDatabases(
  user: AgentUser,
  options: CredentialsOptions,
  before: Opening | undefined,
): Promise<void> {
  const { sync = {}, active } = user
  const { forceInitConnection, startWithInitData } = options
  const owner = sync.user ?? ''
  // Whoever has taken over meanwhile gets neither the documents nor the credentials of this user.
  const isCurrent = (): boolean => agentStorage.getOwner() === owner
  try {
    const isGuest = active === ApprovalStatuses.UNKNOWN
    const { initialized } = await agentStorage.initStorage(owner, isGuest, { forceInitConnection })
    if (!isCurrent()) return
    await agentStorage.setUserInfo(user)
    state.storageInitialized = initialized
    // The start tells of the same user more than once: what is filled already is not filled again.
    if (before && isSameOwner(before.user, user)) await before.ended
    const hasGuestWork = await agentStorage.moveGuestWork(user)
    if (!isCurrent()) return
    if (startWithInitData || hasGuestWork) {
      const filling = fillWithInitData(isCurrent, hasGuestWork)
      initialisation = filling.catch(() => undefined)
      await filling
    }
    const isSyncDue = isCurrent() && state.enabled && state._sync_enabled
    const failure = isSyncDue ? await agentStorage.startSync(sync) : undefined
    if (failure) throw failure
  } catch (error) {
    if (isCurrent()) reportOpeningFailure(error as Error)
  }
}

/** Ends when the databases are open, when that has failed, or when it takes too long. */
async function setCredentials(user: AgentUser, options: CredentialsOptions = {}): Promise<void> {
  change?.resolve()
  if (!user.sync) {
    logger.fatal(`Offline mode disabled due to invalid credentials userId: ${user.id}`)
    state.enabled = false
    return
  }
  state.enabled = configured.enabled || Boolean(options.forceInitConnection)
  state.userAuthenticated = true
  if (!state.enabled) return
  const opening = openDatabases(user, options, latest)
  latest = { user, ended: opening }
  // Once they are open, nobody may meet them half filled.
  const late = PromiseUtils.wait(OPENING_LIMIT).then(() => (state.storageInitialized ? opening : undefined))
  await (initialisation = Promise.race([opening, late]))
}

const isComplete = (result: RunResult): boolean =>
  result !== undefined &&
  !(result instanceof Error) &&
  [result.pull, result.push].every((part) => part?.ok && part.status === 'complete')

async function syncData(): Promise<SyncOutcome> {
  const outcome = { synced: false, progressEvent: false, isOnline: OnlineStatusMonitor.checkIsOnline() }
  if (!isReady() || !outcome.isOnline) return outcome

  const run = async (): Promise<SyncOutcome> => {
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
  const late = PromiseUtils.wait(SYNC_LIMIT).then(() => ({ ...outcome, progressEvent: true }))
  return Promise.race([run(), late])
}

async function syncUserData(): Promise<void> {
  if (!state.enabled) return
  agentStorage.syncNow().catch((error) => logger.warn(`user data not in step: ${describeFailure(error)}`))
}

/** `discard` also drops what has not been sent: for an account that is deleted. */
async function logout(isGuest: boolean, options: { discard?: boolean } = {}): Promise<void> {
  await initialisation
  if (!state.enabled || !state.userAuthenticated) return
  resetState()
  // Without a connection nobody follows.
  change = OnlineStatusMonitor.checkIsOnline() ? PromiseUtils.deferWait(OPENING_LIMIT) : undefined
  await agentStorage.logout(isGuest, options)
}

/** Answers requests from the user's documents; what every page needs of it first is in `agentService`. */
export const localAgent = {
  init,
  isAllowRequest,
  localRequest,
  setCredentials,
  syncData,
  syncUserData,
  logout,
  getInitData,
}
