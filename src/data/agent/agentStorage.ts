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
import { otherTabs } from '@/data/agent/otherTabs'
import { pushAllDocuments } from '@/data/agent/pushAllDocuments'
import { reloadPage } from '@/data/agent/reloadPage'
import { copyUnsentDocuments } from '@/data/agent/unsentDocuments'
import { waitForQueues } from '@/data/documents/documentQueues'
import { deleteWaitingStates } from '@/data/waitingStates'

const OWNER_KEY = '_pouch_owner'
const PREFIX_KEY = '_pouch_db_prefix'
/** In ms; longer than a log-out in another tab takes. */
const LONGEST_WAIT = 15_000
const { userRW } = DatabaseNames

const logger = getLogger('agentStorage')
const signOuts = new BroadcastChannel('agentStorage')

let context: Context
let config = createAgentConfig({})
let databases: LocalDatabases | undefined
let initialisation: Promise<{ initialized: true }> | undefined
let flowCount = 0
const flows = new Map<string, DataFlow>()

function openedDatabases(): LocalDatabases {
  if (databases && config.initialized) return databases
  throw new Error('offline storage is not initialized')
}

const db = {
  public: (): AgentDatabase => openedDatabases().get(DatabaseNames.public),
  query: (): AgentDatabase => openedDatabases().get(DatabaseNames.query),
  user: (): AgentDatabase => openedDatabases().get(DatabaseNames.user),
  userRW: (): AgentDatabase => openedDatabases().get(userRW),
  course:
    (createName: (courseId?: string) => string) =>
    (courseId?: string): AgentDatabase =>
      openedDatabases().get(createName(courseId)),
}

function stopSync(name: string): void {
  flows.get(name)?.stop()
  flows.delete(name)
}

/** The other tabs write nothing more for this owner, and load again. */
const dismiss = (owner: string, isGuest = false): void => signOuts.postMessage({ owner, isGuest })

/**
 * Tabs share the databases: one at a time takes them over, or gives them up. Old browsers know no locks, and a
 * tab that the system has frozen may never let go of one.
 */
async function inOneTab<T>({ dbPrefix, isGuestMode }: AgentConfig, task: () => Promise<T>): Promise<T> {
  const locks = navigator.locks as LockManager | undefined
  if (!locks) return task()
  const signal = AbortSignal.timeout(LONGEST_WAIT)
  let isTaken = false
  const take = (): Promise<T> => {
    isTaken = true
    return task()
  }
  try {
    return await locks.request(`agentStorage ${dbPrefix} ${isGuestMode}`, { signal }, take)
  } catch (error) {
    if (isTaken) throw error
    logger.warn('the documents are not left by another tab:', describeFailure(error))
    return task()
  }
}

function reset(): void {
  ;[...flows.keys()].forEach(stopSync)
  otherTabs.stopListening()
  databases = undefined
  initialisation = undefined
  config = createAgentConfig(context.parameters.agent)
}

function init(started: Context): void {
  context = started
  reset()
  signOuts.onmessage = ({ data }) => {
    if (data.owner !== config.ownerId || data.isGuest !== config.isGuestMode) return
    reset()
    reloadPage()
  }
}

async function destroyLocalDB(name: string): Promise<void> {
  stopSync(name)
  await openedDatabases().destroy(name)
}

/** Clears what another owner, or another edition of the application, has left. */
async function clearForeign(opening: LocalDatabases, session: AgentConfig, owner: string): Promise<void> {
  const { dbPrefix, isGuestMode: isGuest } = session
  const isPrefixNew = LocalStorageKeys.getStorageKey(PREFIX_KEY) !== dbPrefix
  const isForeign = isPrefixNew || (!isGuest && LocalStorageKeys.getStorageKey(OWNER_KEY) !== owner)
  if (isForeign) {
    logger.log('Wrong user or agentConfig.dbPrefix detected. Clearing databases')
    if (!isPrefixNew) logger.log('Keep public DB data')
    const names = [DatabaseNames.query, DatabaseNames.user, ...(isPrefixNew ? [DatabaseNames.public] : [])]
    await Promise.all(
      names.map(
        async (name) => (await mayDatabaseExist(opening.getLocalName(name))) && opening.destroy(name),
      ),
    )
  }
  await switchDatabaseOwner({ open: opening.openLocal, name: userRW, owner, isGuest, isForeign, dismiss })
}

async function openStorage(session: AgentConfig, owner: string): Promise<{ initialized: true }> {
  const opening = new LocalDatabases(await loadPouch(), session)
  await waitForQueues()
  const names = [...Object.values(DatabaseNames), getUnsentDatabaseName(owner)]
  await Promise.all(names.map((name) => repairDatabase(opening.getLocalName(name))))
  await clearForeign(opening, session, owner)
  Object.values(DatabaseNames).forEach((name) => opening.get(name))
  LocalStorageKeys.setStorageKey(OWNER_KEY, owner)
  LocalStorageKeys.setStorageKey(PREFIX_KEY, session.dbPrefix)
  databases = opening
  otherTabs.listen(opening.get(userRW))
  session.initialized = true
  agentEvents.trigger('init', owner)
  logger.debug('Initialized!')
  return { initialized: true }
}

/** Opens the databases of this owner; asked again for the same one it answers what it answered before. */
function initStorage(
  owner: string,
  isGuest = false,
  { forceInitConnection = false } = {},
): Promise<{ initialized: true }> {
  const isSameSession = owner === config.ownerId && isGuest === config.isGuestMode
  if (isSameSession && initialisation && !forceInitConnection) return initialisation

  ;[...flows.keys()].forEach(stopSync)
  const { agent, brand, branch } = context.parameters
  const dbPrefix = brand && branch ? `${brand}-${branch}` : ''
  // A record of its own: what is still at work for the session before must not reach the documents of this one.
  const session = { ...createAgentConfig(agent), ownerId: owner, isGuestMode: isGuest, dbPrefix }
  config = session
  logger.log(`Initialize offline storage [${dbPrefix || '<no dbPrefix>'}] for user:${owner}`)
  const opening = Promise.resolve(initialisation)
    .catch(() => undefined)
    .then(() => inOneTab(session, () => openStorage(session, owner)))
    .catch((error) => {
      if (initialisation === opening) initialisation = undefined
      logger.error(describeFailure(error))
      throw Object.assign(error, { type: AgentErrorTypes.INIT_STORE_ERROR })
    })
  initialisation = opening
  return opening
}

/**
 * Revisions stay as they are on the server, so that replication finds nothing to do. What the device has itself
 * may be newer than the dump, and is announced as it stands.
 */
async function fillStorage(rows: readonly { doc: StoredDocument }[] = []): Promise<void> {
  const documents = AgentTools.pouch.extractDocs({ rows })
  const { pouch } = db.userRW()
  const keys = documents.map(({ _id }) => _id)
  const known = await pouch.allDocs({ keys, include_docs: true })
  const missing = new Set(known.rows.flatMap((row) => ('error' in row ? [row.key] : [])))
  const own = known.rows.flatMap((row): StoredDocument[] => ('doc' in row && row.doc ? [row.doc] : []))
  const added = documents.filter(({ _id }) => missing.has(_id))
  if (added.length) await pouch.bulkDocs(added, { new_edits: false })
  agentEvents.trigger(
    'init_data_filled',
    [...own, ...added].map(({ _rev, ...document }) => document),
  )
}

const nameAside = (owner: string | null): string => `guest_work_${owner}`
const openAside = (opened: LocalDatabases, owner: string | null): Pouch => opened.openLocal(nameAside(owner))

/** Whether something of guests may wait for this account: what they have made is its own from now on. */
async function moveWorkOfGuests({ id, userId }: AgentUser): Promise<boolean> {
  const session = config
  const { ownerId: owner, isGuestMode } = session
  const claim = pendingGuestWork.load(owner)
  if (!owner || !claim || isGuestMode) return false
  const opened = openedDatabases()
  const guestDatabases = new LocalDatabases(await loadPouch(), { ...session, isGuestMode: true })
  await Promise.all(
    [opened.getLocalName(nameAside(owner)), guestDatabases.getLocalName(userRW)].map(repairDatabase),
  )
  const aside = openAside(opened, owner)
  const source = guestDatabases.openLocal(userRW)
  await inOneTab(session, async () => {
    const guests = [owner, ...(claim.withGuest ? [(await loadOwner(source)) ?? owner] : [])]
    guests.forEach((guest) => dismiss(guest, true))
    await moveGuestWork(source, aside, guests, { owner, userId: id ?? userId ?? owner })
  })
  // Who is a guest here from now on has nothing to do with this account.
  pendingGuestWork.save({ owner, withGuest: false })
  return true
}

/** Announced like what the server sends. */
async function mergeWorkOfGuests(): Promise<void> {
  const session = config
  const opened = openedDatabases()
  const documents = await inOneTab(session, () =>
    mergeGuestWork(openAside(opened, session.ownerId), opened.get(userRW)),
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
      // The documents can be read on a full device, too.
      if (isConflict(error) || isDeviceFull(error)) return undefined
      throw Object.assign(error, { type: AgentErrorTypes.SET_USER_INFO_ERROR })
    })
}

/** A guest's documents stay, and so does what a registered owner could not send, unless it is to be discarded. */
async function logout(isGuest = false, { discard = false } = {}): Promise<void> {
  const ended = config
  const opened = !isGuest && ended.initialized ? openedDatabases() : undefined
  // At once: whoever comes from now on has databases of his own, or waits for the end of this.
  reset()
  if (!opened) return
  dismiss(ended.ownerId ?? '')
  await inOneTab(ended, async () => {
    await waitForQueues()
    // Opens them again when the browser has closed them.
    await Promise.allSettled(Object.values(DatabaseNames).map((name) => opened.get(name).info()))
    const { pouch } = opened.get(userRW)
    const isKept =
      discard ||
      (await pushAllDocuments(pouch, () => opened.openRemote(userRW))) ||
      (await copyUnsentDocuments(pouch, () =>
        opened.openLocal(getUnsentDatabaseName(ended.ownerId ?? '')),
      ).catch(() => false))
    const names = Object.values(DatabaseNames).filter((name) => isKept || name !== userRW)
    await Promise.all(names.map((name) => opened.destroy(name)))
    if (!discard) return
    await openAside(opened, ended.ownerId).destroy()
    await deleteWaitingStates(ended.ownerId ?? '')
  })
}

/** Only the user's own documents replicate, and those of a guest stay on the device. */
async function initSync(name: string): Promise<DataFlow | undefined> {
  if (name !== userRW) {
    logger.warn(`unknown db config ${name}`)
    return undefined
  }
  if (config.isGuestMode) {
    logger.log('Do not sync user data in guest mode')
    return undefined
  }
  const running = flows.get(name)
  if (running) return running
  const opened = openedDatabases()
  const flow = new DataFlow({
    id: String(flowCount++),
    config,
    database: opened.get(name),
    openRemote: () => opened.openRemote(name),
    readStoredOwner: () => LocalStorageKeys.getStorageKey(OWNER_KEY),
  })
  flows.set(name, flow)
  void flow.start()
  return flow
}

/** A failure is answered, not thrown. */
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
    await initialisation
    openedDatabases().forgetRemotes()
    stopSync(userRW)
    await initSync(userRW)
  } catch (error) {
    throw Object.assign(error as Error, { type: AgentErrorTypes.START_SYNC_ERROR })
  }
  return undefined
}

/** Fails when the document server does not answer. */
async function syncNow(names: readonly string[] = [userRW]): Promise<RunResult[]> {
  await probeDocumentServer(config)
  return Promise.all(names.map((name) => flows.get(name)?.promiseSync()))
}

/** The owner of the user's documents on this device, and everything that happens to their databases. */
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
