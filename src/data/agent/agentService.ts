import { once } from 'es-toolkit'
import type { Context } from '@/core/configuration/Context'
import { ApprovalStatuses } from '@/core/constants/account/ApprovalStatuses'
import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import { PromiseUtils } from '@/core/utilities/PromiseUtils'
import { StudyProjectConfigService } from '@/core/utilities/StudyProjectConfigService'
import { agentEvents } from '@/data/agent/agentEvents'
import type { AgentUser } from '@/data/agent/createLoginInfo'
import { pendingGuestWork } from '@/data/agent/pendingGuestWork'
import { loadPouch } from '@/data/agent/loadPouch'
import type { CredentialsOptions, localAgent, SyncOutcome } from '@/data/agent/localAgent'
import { createFakeAjaxResponse, type ServiceResponse } from '@/data/ServiceResponse'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

type LocalAgent = typeof localAgent

const logger = getLogger('agentService')
const credentialsGate = PromiseUtils.createDeferred()
/** Resolved by the first who waits for an answer. */
const demand = PromiseUtils.createDeferred()

let context: Context | undefined
let loading: Promise<void> | undefined
let agent: LocalAgent | undefined
let owner: string | undefined
/** Tries once more to open the databases, after the agent's code has not come through. */
let openAgain: (() => Promise<void>) | undefined

async function importAgent(started: Context): Promise<void> {
  await Promise.race([firstScreen.promise, demand.promise])
  // Together: without the one the other is of no use.
  const [{ localAgent }] = await Promise.all([import('@/data/agent/localAgent'), loadPouch()])
  localAgent.init(started)
  agent = localAgent
}

/** Tried anew by the next caller when it failed. */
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

async function hasIndexedDatabase(): Promise<boolean> {
  const { indexDB } = await FeatureDetectorService.getDetections()
  if (!indexDB) logger.warn('Agent functionality disabled, indexDB in not available')
  return indexDB
}

/** Once loaded, the agent is told at once: no request may meet the databases of the user before. */
function openDatabases(user: AgentUser, options?: CredentialsOptions): Promise<void> {
  if (agent) return agent.setCredentials(user, options)
  return loadAgent().then((loaded) => {
    openAgain = loaded ? undefined : once(() => openDatabases(user, options))
    return loaded?.setCredentials(user, options)
  })
}

export interface Owner {
  id?: string
  sync?: { user?: string } | null
}

/** The name under which the device keeps what is his. */
export const getOwnerId = ({ id, sync }: Owner): string | undefined => sync?.user ?? id

/** Does not wait for the databases: requests do. */
async function setCredentials(user: AgentUser, options?: CredentialsOptions): Promise<void> {
  let opening: Promise<void> | undefined
  owner = getOwnerId(user)
  const isSignIn = options?.startWithInitData && user.active === ApprovalStatuses.APPROVED
  if (isSignIn && owner) pendingGuestWork.save({ owner, withGuest: options.withGuestWork ?? false })
  try {
    if (await hasIndexedDatabase()) opening = openDatabases(user, options)
  } finally {
    void Promise.resolve(opening).then(credentialsGate.resolve)
  }
}

/**
 * Answers requests from the user's documents on the device. This is what every page needs first;
 * the agent itself and the document databases load after the first credentials, and after the first page
 * unless that asks for something.
 */
export const agentService = {
  /** Only outside of a frame; without it the agent answers nothing. */
  init(started: Context): void {
    context = started
    StudyProjectConfigService.init(started)
    agent?.init(started)
  },

  /** Whose documents a request changes now; after a log-out still the last user, until somebody else comes. */
  getOwner: (): string | undefined => owner,

  /** Somebody is about to ask: it does not wait for the first page any longer. */
  loadNow: (): void => demand.resolve(),

  async isAllowRequest(method: string, controller: string, action: string): Promise<boolean> {
    demand.resolve()
    await credentialsGate.promise
    if (OnlineStatusMonitor.checkIsOnline()) await openAgain?.()
    return agent?.isAllowRequest(method, controller, action) ?? false
  },

  async localRequest(
    method: string,
    controller: string,
    action: string,
    data: unknown,
  ): Promise<ServiceResponse> {
    if (!agent) throw new Error('The local agent is not there')
    return agent.localRequest(method, controller, action, data)
  },

  setCredentials,

  async syncData(): Promise<SyncOutcome> {
    demand.resolve()
    await credentialsGate.promise
    const isOnline = OnlineStatusMonitor.checkIsOnline()
    return agent ? agent.syncData() : { synced: false, progressEvent: false, isOnline }
  },

  syncUserData: async (): Promise<void> => agent?.syncUserData(),

  /** `discard` also drops what has not been sent: for an account that is deleted. */
  async logout(isGuest: boolean, options?: { discard?: boolean }): Promise<void> {
    demand.resolve()
    if (loading) await loadAgent()
    openAgain = undefined
    await agent?.logout(isGuest, options)
  },

  getInitData: async (): ReturnType<LocalAgent['getInitData']> => (await loadAgent())?.getInitData(),
  createFakeAjaxResponse,
  on: agentEvents.on.bind(agentEvents),
  off: agentEvents.off.bind(agentEvents),
}
