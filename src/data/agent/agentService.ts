import { once } from 'es-toolkit'
import type { Context } from '@/core/configuration/Context'
import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { StudyProjectConfigService } from '@/core/utilities/StudyProjectConfigService'
import { agentEvents } from '@/data/agent/agentEvents'
import type { AgentUser } from '@/data/agent/createLoginInfo'
import { loadPouch } from '@/data/agent/loadPouch'
import type { CredentialsOptions, localAgent, SyncOutcome } from '@/data/agent/localAgent'
import { pendingGuestWork } from '@/data/agent/pendingGuestWork'
import { createFakeAjaxResponse, type ServiceResponse } from '@/data/ServiceResponse'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

type LocalAgent = typeof localAgent

const logger = getLogger('agentService')
/** Resolves when credentials have been set for the first time. Requests wait for it. */
const credentialsGate = PromiseUtils.createDeferred()
/** Resolved by the first caller that needs the agent. After that, loading it no longer waits for the first screen. */
const earlyDemand = PromiseUtils.createDeferred()

let context: Context | undefined
let loading: Promise<void> | undefined
let agent: LocalAgent | undefined
let owner: string | undefined
/** Opens the databases later. Set if the agent's code could not be loaded when the credentials were set. */
let retryOpening: (() => Promise<void>) | undefined

async function importAgent(initContext: Context): Promise<void> {
  await Promise.race([firstScreen.promise, earlyDemand.promise])
  // Loads PouchDB at the same time, because the agent cannot do anything without it.
  const [{ localAgent }] = await Promise.all([import('@/data/agent/localAgent'), loadPouch()])
  localAgent.init(initContext)
  agent = localAgent
}

/** Returns undefined if the agent could not be loaded. The next call then tries again. */
async function loadAgent(): Promise<LocalAgent | undefined> {
  if (!context) return undefined
  try {
    await (loading ??= importAgent(context))
  } catch (error) {
    loading = undefined
    logger.fatal('Error while initializing Agent service. Error:', error)
  }
  return agent
}

async function isIndexedDbAvailable(): Promise<boolean> {
  const { indexDB } = await FeatureDetectorService.getDetections()
  if (!indexDB) logger.warn('Agent functionality disabled, indexDB in not available')
  return indexDB
}

function openDatabases(user: AgentUser, options?: CredentialsOptions): Promise<void> {
  // If the agent is loaded, it must get the credentials synchronously: the next request must not reach the databases
  // of the previous user.
  if (agent) return agent.setCredentials(user, options)
  return loadAgent().then((loadedAgent) => {
    retryOpening = loadedAgent ? undefined : once(() => openDatabases(user, options))
    return loadedAgent?.setCredentials(user, options)
  })
}

export interface Owner {
  id?: string
  sync?: { user?: string } | null
}

/** Returns the id under which the device stores what belongs to this user. */
export const getOwnerId = ({ id, sync }: Owner): string | undefined => sync?.user ?? id

/** Does not wait until the databases are open, because the requests do that. */
async function setCredentials(user: AgentUser, options?: CredentialsOptions): Promise<void> {
  let opening: Promise<void> | undefined
  owner = getOwnerId(user)
  const isSignIn = options?.startWithInitData && user.active === ApprovalStatuses.APPROVED
  if (isSignIn && owner) pendingGuestWork.save({ owner, withGuest: options.withGuestWork ?? false })
  try {
    if (await isIndexedDbAvailable()) opening = openDatabases(user, options)
  } finally {
    void Promise.resolve(opening).then(credentialsGate.resolve)
  }
}

/**
 * Answers requests from the user's documents on the device. A request passes through these files:
 *
 * 1. `RequestService` asks `isAllowRequest` whether the device can answer it. Otherwise, it goes to the server.
 * 2. `agentService` waits until the user is known. This file is part of the first page load, but `localAgent` and
 *    PouchDB are loaded later: when the user is known and the first screen is visible. The first request makes them
 *    load without waiting for the first screen.
 * 3. `localAgent` waits until the user's databases are open.
 * 4. A function of `OfflineControllerTable` reads or changes the documents.
 */
export const agentService = {
  /** Not called inside an iframe. The agent then answers no requests. */
  init(initContext: Context): void {
    context = initContext
    // The functions that answer requests for study classes need this configuration.
    StudyProjectConfigService.init(initContext)
    agent?.init(initContext)
  },

  /**
   * Returns whose documents a request changes now. After a sign-out, this is the last user until the next one signs
   * in.
   */
  getOwner: (): string | undefined => owner,

  /** Whether the last user has signed out, and requests wait for the next one, whose documents they would change. */
  isWaitingForNextUser: (): boolean => agent?.isWaitingForNextUser() ?? false,

  /** Loads the agent without waiting for the first screen, because requests will follow soon. */
  loadNow: (): void => earlyDemand.resolve(),

  /** Returns whether the device can answer the request. Waits until credentials have been set. */
  async isAllowRequest(method: string, controller: string, action: string): Promise<boolean> {
    earlyDemand.resolve()
    await credentialsGate.promise
    if (OnlineStatusMonitor.checkIsOnline()) await retryOpening?.()
    return agent?.isAllowRequest(method, controller, action) ?? false
  },

  async localRequest(
    method: string,
    controller: string,
    action: string,
    data: unknown,
  ): Promise<ServiceResponse> {
    if (!agent) throw new Error('The local agent is not loaded')
    return agent.localRequest(method, controller, action, data)
  },

  setCredentials,

  async syncData(): Promise<SyncOutcome> {
    earlyDemand.resolve()
    await credentialsGate.promise
    const isOnline = OnlineStatusMonitor.checkIsOnline()
    return agent ? agent.syncData() : { synced: false, progressEvent: false, isOnline }
  },

  /** Like `syncData`, but does not wait for the result. */
  syncUserData: async (): Promise<void> => agent?.syncUserData(),

  /** With `discard`, changes that have not been sent are deleted, too. This is for accounts that are deleted. */
  async logout(isGuest: boolean, options?: { discard?: boolean }): Promise<void> {
    earlyDemand.resolve()
    if (loading) await loadAgent()
    retryOpening = undefined
    await agent?.logout(isGuest, options)
  },

  getInitData: async (): ReturnType<LocalAgent['getInitData']> => (await loadAgent())?.getInitData(),
  createFakeAjaxResponse,
  on: agentEvents.on.bind(agentEvents),
  off: agentEvents.off.bind(agentEvents),
}
