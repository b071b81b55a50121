import type { Context } from '@/core/configuration/Context'
import { getLogger } from '@/core/logging/Logger'
import { LocalStorageKeys } from '@/core/storage/LocalStorageKeys'
import type { StoredDocument } from '@/core/StoredDocument'
import {
  createAgentConfig,
  DatabaseNames,
  type AgentConfig,
  type SyncCredentials,
} from '@/data/agent/agentConfigBuilder'
import type { AgentDatabase, WriteResult } from '@/data/agent/AgentDatabase'
import { AgentErrorTypes } from '@/data/agent/AgentErrorTypes'
import { agentEvents } from '@/data/agent/agentEvents'
import {
  createFailure,
  describeFailure,
  isConflict,
  isDeviceFull,
  isNotFound,
} from '@/data/agent/agentFailures'
import { AgentTools } from '@/data/agent/AgentTools'
import { switchDatabaseOwner, getUnsentDatabaseName } from '@/data/agent/switchDatabaseOwner'
import { createLoginInfo, type AgentUser, type LoginInfo } from '@/data/agent/createLoginInfo'
import { DataFlow, type RunResult } from '@/data/agent/DataFlow'
import { loadOwner } from '@/data/agent/documentOwner'
import { probeDocumentServer } from '@/data/agent/documentServer'
import { moveGuestWork, mergeGuestWork } from '@/data/agent/guestWork'
import { pendingGuestWork } from '@/data/agent/pendingGuestWork'
import { LocalDatabases } from '@/data/agent/LocalDatabases'
import { loadPouch, type Pouch } from '@/data/agent/loadPouch'
import { mayDatabaseExist, repairDatabase } from '@/data/agent/repairDatabase'
import { tabChannel } from '@/data/agent/tabChannel'
import { pushAllDocuments } from '@/data/agent/pushAllDocuments'
import { reloadPage } from '@/data/agent/reloadPage'
import { copyUnsentDocuments } from '@/data/agent/unsentDocuments'
import { waitForQueues } from '@/data/documents/documentQueues'
import { deleteWaitingStates } from '@/data/waitingStates'

const OWNER_KEY = '_pouch_owner'
const PREFIX_KEY = '_pouch_db_prefix'
/** In ms. Longer than a sign-out in another tab takes. */
const MAX_LOCK_WAIT = 15_000
const { userRW } = DatabaseNames

const logger = getLogger('agentStorage')
/** Asks the other tabs to close the databases of an owner. */
const closingChannel = new BroadcastChannel('agentStorage')

let context: Context
let config = createAgentConfig({})
let databases: LocalDatabases | undefined
let initialization: Promise<{ initialized: true }> | undefined
let flowCount = 0
const flows = new Map<string, DataFlow>()

function getOpenDatabases(): LocalDatabases {
  if (databases && config.initialized) return databases
  throw new Error('offline storage is not initialized')
}

const db = {
  public: (): AgentDatabase => getOpenDatabases().get(DatabaseNames.public),
  query: (): AgentDatabase => getOpenDatabases().get(DatabaseNames.query),
  user: (): AgentDatabase => getOpenDatabases().get(DatabaseNames.user),
  userRW: (): AgentDatabase => getOpenDatabases().get(userRW),
  course:
    (createName: (courseId?: string) => string) =>
    (courseId?: string): AgentDatabase =>
      getOpenDatabases().get(createName(courseId)),
}

function stopSync(name: string): void {
  flows.get(name)?.stop()
  flows.delete(name)
}

/** Makes the other tabs close the databases of this owner. Those tabs then reload their page. */
const closeInOtherTabs = (owner: string, isGuest = false): void =>
  closingChannel.postMessage({ owner, isGuest })

/**
 * Runs a task while no other tab changes the owner of the databases. Runs it without a lock in old browsers, which
 * have none, and after 15 seconds, because a tab that the system has suspended may never release its lock.
 */
async function runInOneTab<T>({ dbPrefix, isGuestMode }: AgentConfig, task: () => Promise<T>): Promise<T> {
  const locks = navigator.locks as LockManager | undefined
  if (!locks) return task()
  const signal = AbortSignal.timeout(MAX_LOCK_WAIT)
  let hasStarted = false
  const runTask = (): Promise<T> => {
    hasStarted = true
    return task()
  }
  try {
    return await locks.request(`agentStorage ${dbPrefix} ${isGuestMode}`, { signal }, runTask)
  } catch (error) {
    if (hasStarted) throw error
    logger.warn('Another tab does not release the documents:', describeFailure(error))
    return task()
  }
}

/** Stops the replication and forgets the databases, so that nothing reaches them until an owner is set again. */
function resetSession(): void {
  ;[...flows.keys()].forEach(stopSync)
  tabChannel.stopListening()
  databases = undefined
  initialization = undefined
  config = createAgentConfig(context.parameters.agent)
}

function init(initContext: Context): void {
  context = initContext
  resetSession()
  closingChannel.onmessage = ({ data }) => {
    if (data.owner !== config.ownerId || data.isGuest !== config.isGuestMode) return
    resetSession()
    reloadPage()
  }
}

async function destroyLocalDB(name: string): Promise<void> {
  stopSync(name)
  await getOpenDatabases().destroy(name)
}

/** Deletes the data of another owner, or of another edition of the application. */
async function clearForeignData(
  newDatabases: LocalDatabases,
  session: AgentConfig,
  owner: string,
): Promise<void> {
  const { dbPrefix, isGuestMode: isGuest } = session
  const isPrefixNew = LocalStorageKeys.getStorageKey(PREFIX_KEY) !== dbPrefix
  const isForeign = isPrefixNew || (!isGuest && LocalStorageKeys.getStorageKey(OWNER_KEY) !== owner)
  if (isForeign) {
    logger.log('Wrong user or agentConfig.dbPrefix detected. Clearing databases')
    if (!isPrefixNew) logger.log('Keep public DB data')
    const names = [DatabaseNames.query, DatabaseNames.user, ...(isPrefixNew ? [DatabaseNames.public] : [])]
    await Promise.all(
      names.map(async (name) => {
        if (await mayDatabaseExist(newDatabases.getLocalName(name))) await newDatabases.destroy(name)
      }),
    )
  }
  const { openLocal } = newDatabases
  await switchDatabaseOwner({ open: openLocal, name: userRW, owner, isGuest, isForeign, closeInOtherTabs })
}

async function openStorage(session: AgentConfig, owner: string): Promise<{ initialized: true }> {
  const newDatabases = new LocalDatabases(await loadPouch(), session)
  await waitForQueues()
  const names = [...Object.values(DatabaseNames), getUnsentDatabaseName(owner)]
  await Promise.all(names.map((name) => repairDatabase(newDatabases.getLocalName(name))))
  await clearForeignData(newDatabases, session, owner)
  Object.values(DatabaseNames).forEach((name) => newDatabases.get(name))
  LocalStorageKeys.setStorageKey(OWNER_KEY, owner)
  LocalStorageKeys.setStorageKey(PREFIX_KEY, session.dbPrefix)
  databases = newDatabases
  tabChannel.listen(newDatabases.get(userRW))
  session.initialized = true
  agentEvents.trigger('init', owner)
  logger.debug('Initialized!')
  return { initialized: true }
}

/** Opens the databases of this owner. If they are open already, returns the earlier promise. */
function initStorage(
  owner: string,
  isGuest = false,
  { forceInitConnection = false } = {},
): Promise<{ initialized: true }> {
  const isSameSession = owner === config.ownerId && isGuest === config.isGuestMode
  if (isSameSession && initialization && !forceInitConnection) return initialization

  ;[...flows.keys()].forEach(stopSync)
  const { agent, brand, branch } = context.parameters
  const dbPrefix = brand && branch ? `${brand}-${branch}` : ''
  // A new object, because tasks of the previous session may still run. They must not reach the new owner's documents.
  const session = { ...createAgentConfig(agent), ownerId: owner, isGuestMode: isGuest, dbPrefix }
  config = session
  logger.log(`Initialize offline storage [${dbPrefix || '<no dbPrefix>'}] for user:${owner}`)
  const opening = Promise.resolve(initialization)
    .catch(() => undefined)
    .then(() => runInOneTab(session, () => openStorage(session, owner)))
    .catch((error) => {
      if (initialization === opening) initialization = undefined
      logger.error(describeFailure(error))
      throw Object.assign(error, { type: AgentErrorTypes.INIT_STORE_ERROR })
    })
  initialization = opening
  return opening
}

/**
 * Adds documents from the server that the device does not have. They keep their revisions, so that they are not
 * replicated again. Documents on the device may be newer than those from the server, and remain as they are. The
 * event `init_data_filled` reports both.
 */
async function fillStorage(rows: readonly { doc: StoredDocument }[] = []): Promise<void> {
  const documents = AgentTools.pouch.extractDocs({ rows })
  const { pouch } = db.userRW()
  const keys = documents.map(({ _id }) => _id)
  const { rows: localRows } = await pouch.allDocs({ keys, include_docs: true })
  const missingIds = new Set(localRows.flatMap((row) => ('error' in row ? [row.key] : [])))
  const local = localRows.flatMap((row): StoredDocument[] => ('doc' in row && row.doc ? [row.doc] : []))
  const added = documents.filter(({ _id }) => missingIds.has(_id))
  if (added.length) await pouch.bulkDocs(added, { new_edits: false })
  agentEvents.trigger(
    'init_data_filled',
    [...local, ...added].map(({ _rev, ...document }) => document),
  )
}

const getGuestWorkDatabaseName = (owner: string | null): string => `guest_work_${owner}`
const openGuestWorkDatabase = (ownerDatabases: LocalDatabases, owner: string | null): Pouch =>
  ownerDatabases.openLocal(getGuestWorkDatabaseName(owner))

/**
 * Moves the work of guests to a separate database of this account. Returns whether there may be guest work that has
 * to be merged with the account's documents.
 */
async function moveWorkOfGuests({ id, userId }: AgentUser): Promise<boolean> {
  const session = config
  const { ownerId: owner, isGuestMode } = session
  const pending = pendingGuestWork.load(owner)
  if (!owner || !pending || isGuestMode) return false
  const ownerDatabases = getOpenDatabases()
  const guestDatabases = new LocalDatabases(await loadPouch(), { ...session, isGuestMode: true })
  const names = [
    ownerDatabases.getLocalName(getGuestWorkDatabaseName(owner)),
    guestDatabases.getLocalName(userRW),
  ]
  await Promise.all(names.map(repairDatabase))
  const guestWork = openGuestWorkDatabase(ownerDatabases, owner)
  const source = guestDatabases.openLocal(userRW)
  await runInOneTab(session, async () => {
    const guests = [owner, ...(pending.withGuest ? [(await loadOwner(source)) ?? owner] : [])]
    guests.forEach((guest) => closeInOtherTabs(guest, true))
    await moveGuestWork(source, guestWork, guests, { owner, userId: id ?? userId ?? owner })
  })
  // The work of later guests on this device does not belong to this account.
  pendingGuestWork.save({ owner, withGuest: false })
  return true
}

/** Merges the work of guests with the account's documents, and reports it like documents from the server. */
async function mergeWorkOfGuests(): Promise<void> {
  const session = config
  const ownerDatabases = getOpenDatabases()
  const documents = await runInOneTab(session, () =>
    mergeGuestWork(openGuestWorkDatabase(ownerDatabases, session.ownerId), ownerDatabases.get(userRW)),
  )
  pendingGuestWork.clear()
  agentEvents.trigger(
    'init_data_filled',
    documents.map(({ _rev, ...document }) => document),
  )
}

async function setUserInfo(user: AgentUser): Promise<WriteResult | undefined> {
  const stored = await db
    .user()
    .get<LoginInfo>('login-info')
    .catch((error) => {
      if (!isNotFound(error)) throw error
      logger.info(describeFailure(error))
      return {}
    })
  return db
    .user()
    .put(createLoginInfo(user, stored))
    .catch((error) => {
      // Without the user info, the documents can still be read. This happens if the device has no free space.
      if (isConflict(error) || isDeviceFull(error)) return undefined
      throw Object.assign(error, { type: AgentErrorTypes.SET_USER_INFO_ERROR })
    })
}

/**
 * Closes the databases. Those of a registered user are deleted, except for changes that could not be sent. With
 * `discard`, these are deleted, too. The documents of guests stay on the device.
 */
async function logout(isGuest = false, { discard = false } = {}): Promise<void> {
  const oldConfig = config
  const oldDatabases = !isGuest && oldConfig.initialized ? getOpenDatabases() : undefined
  // Must happen before the first `await`. If the next user comes now, their databases are opened separately, or after
  // this sign-out has finished.
  resetSession()
  if (!oldDatabases) return
  const owner = oldConfig.ownerId ?? ''
  closeInOtherTabs(owner)
  await runInOneTab(oldConfig, async () => {
    await waitForQueues()
    // Opens the databases again if the browser has closed them.
    await Promise.allSettled(Object.values(DatabaseNames).map((name) => oldDatabases.get(name).info()))
    const { pouch } = oldDatabases.get(userRW)
    const openCopy = (): Pouch => oldDatabases.openLocal(getUnsentDatabaseName(owner))
    const canDeleteDocuments =
      discard ||
      (await pushAllDocuments(pouch, () => oldDatabases.openRemote(userRW))) ||
      (await copyUnsentDocuments(pouch, openCopy).catch(() => false))
    const names = Object.values(DatabaseNames).filter((name) => canDeleteDocuments || name !== userRW)
    await Promise.all(names.map((name) => oldDatabases.destroy(name)))
    if (!discard) return
    await openGuestWorkDatabase(oldDatabases, oldConfig.ownerId).destroy()
    await deleteWaitingStates(owner)
  })
}

/** Starts the replication. Only `user_rw` is replicated, and only if the user is not a guest. */
async function initSync(name: string): Promise<DataFlow | undefined> {
  if (name !== userRW) {
    logger.warn(`unknown db config ${name}`)
    return undefined
  }
  if (config.isGuestMode) {
    logger.log('Do not sync user data in guest mode')
    return undefined
  }
  const existingFlow = flows.get(name)
  if (existingFlow) return existingFlow
  const ownerDatabases = getOpenDatabases()
  const flow = new DataFlow({
    id: String(flowCount++),
    config,
    database: ownerDatabases.get(name),
    openRemote: () => ownerDatabases.openRemote(name),
    readStoredOwner: () => LocalStorageKeys.getStorageKey(OWNER_KEY),
  })
  flows.set(name, flow)
  void flow.start()
  return flow
}

/** Starts the replication with these credentials. Returns an error if they are incomplete, and throws all others. */
async function startSync(credentials: Partial<SyncCredentials>): Promise<Error | undefined> {
  const { user, pass, prefix } = credentials
  if (!user || !pass || !prefix) {
    const message = `Configuration missing: "user", "pass" or "prefix" with userId: ${user}`
    return Object.assign(createFailure(500, 'error', message), { type: AgentErrorTypes.POUCH_CONFIG_ERROR })
  }
  const { cred } = config
  if (cred.user === user && cred.pass === pass && cred.prefix === prefix) return undefined
  try {
    config.cred = { user, pass, prefix }
    await initialization
    getOpenDatabases().forgetRemotes()
    stopSync(userRW)
    await initSync(userRW)
  } catch (error) {
    throw Object.assign(error as Error, { type: AgentErrorTypes.START_SYNC_ERROR })
  }
  return undefined
}

/** Replicates immediately. Rejects if the document server is not available. */
async function syncNow(names: readonly string[] = [userRW]): Promise<RunResult[]> {
  await probeDocumentServer(config)
  return Promise.all(names.map((name) => flows.get(name)?.promiseSync()))
}

/** Opens, fills, replicates and deletes the databases with the user's documents. */
export const agentStorage = {
  init,
  initStorage,
  fillStorage,
  moveGuestWork: moveWorkOfGuests,
  mergeGuestWork: mergeWorkOfGuests,
  setUserInfo,
  logout,
  db,
  dbNames: DatabaseNames,
  getOwner: (): string | null => config.ownerId,
  destroyLocalDB,
  initSync,
  initCopy: initSync,
  startSync,
  stopSync,
  syncNow,
  on: agentEvents.on.bind(agentEvents),
  off: agentEvents.off.bind(agentEvents),
}
