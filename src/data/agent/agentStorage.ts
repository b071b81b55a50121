import type { Context } from '@/core/configuration/Context'
import { getLogger } from '@/core/logging/Logger'
import type { StoredDocument } from '@/core/StoredDocument'
import {
  createAgentConfig,
  DatabaseNames,
  type AgentConfig,
  type SyncCredentials,
} from '@/data/agent/agentConfigBuilder'
import type { AgentDatabase } from '@/data/agent/AgentDatabase'
import { AgentErrorTypes } from '@/data/agent/AgentErrorTypes'
import { agentEvents } from '@/data/agent/agentEvents'
import { createFailure, describeFailure } from '@/data/agent/agentFailures'
import { AgentTools } from '@/data/agent/AgentTools'
import { assignDatabases, getLastOwner, saveLastOwner } from '@/data/agent/assignDatabases'
import { getUnsentDatabaseName } from '@/data/agent/switchDatabaseOwner'
import type { AgentUser } from '@/data/agent/createLoginInfo'
import { DataFlow, type RunResult } from '@/data/agent/DataFlow'
import { loadOwner } from '@/data/agent/documentOwner'
import { probeDocumentServer } from '@/data/agent/documentServer'
import { moveGuestDocuments, mergeGuestDocuments } from '@/data/agent/guestWork'
import { pendingGuestWork } from '@/data/agent/pendingGuestWork'
import { LocalDatabases } from '@/data/agent/LocalDatabases'
import { loadPouch, type Pouch } from '@/data/agent/loadPouch'
import { repairDatabase } from '@/data/agent/repairDatabase'
import { tabChannel } from '@/data/agent/tabChannel'
import { pushAllDocuments } from '@/data/agent/pushAllDocuments'
import { reloadPage } from '@/data/agent/reloadPage'
import { runInOneTab } from '@/data/agent/runInOneTab'
import { saveLoginInfo } from '@/data/agent/saveLoginInfo'
import { copyUnsentDocuments } from '@/data/agent/unsentDocuments'
import { waitForQueues } from '@/data/documents/documentQueues'
import { deleteWaitingStates } from '@/data/waitingStates'
import { userPresence } from '@/platform/userPresence'

// The user's documents on this device. The databases of one owner are open at a time. `localAgent` calls the functions
// in this order:
//
// 1. `init` when the application starts, `initStorage` when the user is known.
// 2. `moveGuestWork`, `fillStorage` and `mergeGuestWork` after a sign-in, to collect all documents of the account.
// 3. `startSync`, which starts the replication with the document server.
// 4. `logout`, which deletes the documents of an account from this device when the server has them.

const { userRW } = DatabaseNames

const logger = getLogger('agentStorage')
/** Asks the other tabs to close the databases of an owner. */
const closingChannel = new BroadcastChannel('agentStorage')

let context: Context
/** The owner of the databases, and how they are opened and replicated. Each session has an object of its own. */
let config = createAgentConfig({})
/** The databases that were opened last. Until `config.initialized` is true, they may belong to the previous owner. */
let databases: LocalDatabases | undefined
/** Resolves when the databases of the current owner are open. */
let latestOpening: Promise<{ initialized: true }> | undefined
/** The running replications, by the name of their database. */
const flows = new Map<string, DataFlow>()
let flowCount = 0

function getOpenDatabases(): LocalDatabases {
  if (databases && config.initialized) return databases
  throw new Error('offline storage is not initialized')
}

const db = {
  public: (): AgentDatabase => getOpenDatabases().get(DatabaseNames.public),
  query: (): AgentDatabase => getOpenDatabases().get(DatabaseNames.query),
  user: (): AgentDatabase => getOpenDatabases().get(DatabaseNames.user),
  userRW: (): AgentDatabase => getOpenDatabases().get(userRW),
  /** Returns a function that finds the database of a study class by its id. `createName` returns the database name. */
  course:
    (createName: (courseId?: string) => string) =>
    (courseId?: string): AgentDatabase =>
      getOpenDatabases().get(createName(courseId)),
}

function stopSync(name: string): void {
  flows.get(name)?.stop()
  flows.delete(name)
}

const stopAllSync = (): void => [...flows.keys()].forEach(stopSync)

/** Makes the other tabs close the databases of this owner. Those tabs then reload their page. */
const closeDatabasesInOtherTabs = (owner: string, isGuest = false): void =>
  closingChannel.postMessage({ owner, isGuest })

/** Stops the replication and forgets the databases, so that nothing reaches them until an owner is set again. */
function resetSession(): void {
  stopAllSync()
  tabChannel.stopListening()
  databases = undefined
  latestOpening = undefined
  config = createAgentConfig(context.parameters.agent)
}

function init(initContext: Context): void {
  context = initContext
  resetSession()
  closingChannel.onmessage = ({ data }) => {
    if (data.owner !== config.ownerId || data.isGuest !== config.isGuestMode) return
    resetSession()
    userPresence.expectInOtherTab()
    reloadPage()
  }
}

/** Opens the databases of this owner. Waits for running changes first, and repairs damaged databases. */
async function openStorage(session: AgentConfig, owner: string): Promise<{ initialized: true }> {
  const newDatabases = new LocalDatabases(await loadPouch(), session)
  await waitForQueues()
  const names = [...Object.values(DatabaseNames), getUnsentDatabaseName(owner)]
  await Promise.all(names.map((name) => repairDatabase(newDatabases.getLocalName(name))))
  await assignDatabases(newDatabases, session, owner, closeDatabasesInOtherTabs)
  Object.values(DatabaseNames).forEach((name) => newDatabases.get(name))
  saveLastOwner(owner, session.dbPrefix)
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
  if (isSameSession && latestOpening && !forceInitConnection) return latestOpening

  stopAllSync()
  const { agent, brand, branch } = context.parameters
  const dbPrefix = brand && branch ? `${brand}-${branch}` : ''
  // A new object, because tasks of the previous session may still run. They must not reach the new owner's documents.
  const session = { ...createAgentConfig(agent), ownerId: owner, isGuestMode: isGuest, dbPrefix }
  config = session
  logger.log(`Initialize offline storage [${dbPrefix || '<no dbPrefix>'}] for user:${owner}`)
  const previousOpening = Promise.resolve(latestOpening).catch(() => undefined)
  const opening = previousOpening
    .then(() => runInOneTab(session, () => openStorage(session, owner)))
    .catch((error) => {
      if (latestOpening === opening) latestOpening = undefined
      logger.error(describeFailure(error))
      throw Object.assign(error, { type: AgentErrorTypes.INIT_STORE_ERROR })
    })
  latestOpening = opening
  return opening
}

/** Tells the application which documents were loaded or merged, so that it can show them. */
const reportDocuments = (documents: readonly StoredDocument[]): void =>
  agentEvents.trigger(
    'init_data_filled',
    documents.map(({ _rev, ...document }) => document),
  )

/**
 * Adds documents from the server that the device does not have. They keep their revisions, so that they are not
 * replicated again. Documents on the device may be newer than those from the server, and remain as they are. Both
 * are reported to the application.
 */
async function fillStorage(rows: readonly { doc: StoredDocument }[] = []): Promise<void> {
  const documents = AgentTools.pouch.extractDocs({ rows })
  const { pouch } = db.userRW()
  const keys = documents.map(({ _id }) => _id)
  const { rows: localRows } = await pouch.allDocs({ keys, include_docs: true })
  const missingIds = new Set<string>()
  const existing: StoredDocument[] = []
  for (const row of localRows) {
    if ('error' in row) missingIds.add(row.key)
    else if (row.doc) existing.push(row.doc)
  }
  const added = documents.filter(({ _id }) => missingIds.has(_id))
  if (added.length) await pouch.bulkDocs(added, { new_edits: false })
  reportDocuments([...existing, ...added])
}

const getGuestWorkDatabaseName = (owner: string | null): string => `guest_work_${owner}`
const openGuestWorkDatabase = (ownerDatabases: LocalDatabases, owner: string | null): Pouch =>
  ownerDatabases.openLocal(getGuestWorkDatabaseName(owner))

/**
 * Moves the work of guests to a separate database of this account. Returns whether there may be guest work that has
 * to be merged with the account's documents.
 */
async function moveGuestWork({ id, userId }: AgentUser): Promise<boolean> {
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
    // A guest who registers keeps their user id, so their guest documents already belong to this owner.
    const guests = [owner]
    if (pending.withGuest) guests.push((await loadOwner(source)) ?? owner)
    guests.forEach((guest) => closeDatabasesInOtherTabs(guest, true))
    await moveGuestDocuments(source, guestWork, guests, { owner, userId: id ?? userId ?? owner })
  })
  // The work of later guests on this device does not belong to this account.
  pendingGuestWork.save({ owner, withGuest: false })
  return true
}

/** Merges the work of guests with the account's documents, and reports it like documents from the server. */
async function mergeGuestWork(): Promise<void> {
  const session = config
  const ownerDatabases = getOpenDatabases()
  const documents = await runInOneTab(session, () =>
    mergeGuestDocuments(openGuestWorkDatabase(ownerDatabases, session.ownerId), ownerDatabases.get(userRW)),
  )
  pendingGuestWork.clear()
  reportDocuments(documents)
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
    readStoredOwner: getLastOwner,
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
  const isAlreadyUsed = cred.user === user && cred.pass === pass && cred.prefix === prefix
  if (isAlreadyUsed) return undefined
  try {
    config.cred = { user, pass, prefix }
    await latestOpening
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

async function destroyLocalDB(name: string): Promise<void> {
  stopSync(name)
  await getOpenDatabases().destroy(name)
}

interface SignOutOptions {
  /** Also deletes changes that could not be sent. */
  discard?: boolean
  /** The user's credentials for the document server. Only used if the replication has not started yet. */
  credentials?: Partial<SyncCredentials>
}

/**
 * Closes the databases. Those of a registered user are deleted, except for changes that could not be sent. The documents
 * of guests stay on the device.
 */
async function logout(isGuest = false, { discard = false, credentials }: SignOutOptions = {}): Promise<void> {
  const session = config
  if (!session.cred.user && credentials?.user === session.ownerId) session.cred = credentials
  const ownDatabases = !isGuest && session.initialized ? getOpenDatabases() : undefined
  // Must happen before the first `await`. If the next user comes now, their databases are opened separately, or after
  // this sign-out has finished.
  resetSession()
  if (!ownDatabases) return
  const owner = session.ownerId ?? ''
  closeDatabasesInOtherTabs(owner)
  await runInOneTab(session, async () => {
    await waitForQueues()
    // Opens the databases again if the browser has closed them.
    await Promise.allSettled(Object.values(DatabaseNames).map((name) => ownDatabases.get(name).info()))
    const { pouch } = ownDatabases.get(userRW)
    const openCopy = (): Pouch => ownDatabases.openLocal(getUnsentDatabaseName(owner))
    const canDeleteDocuments =
      discard ||
      (await pushAllDocuments(pouch, () => ownDatabases.openRemote(userRW))) ||
      (await copyUnsentDocuments(pouch, openCopy).catch(() => false))
    const names = Object.values(DatabaseNames).filter((name) => canDeleteDocuments || name !== userRW)
    await Promise.all(names.map((name) => ownDatabases.destroy(name)))
    if (!discard) return
    await openGuestWorkDatabase(ownDatabases, session.ownerId).destroy()
    await deleteWaitingStates(owner)
  })
}

/** Opens, fills, replicates and deletes the databases with the user's documents. */
export const agentStorage = {
  init,
  initStorage,
  fillStorage,
  moveGuestWork,
  mergeGuestWork,
  setUserInfo: (user: AgentUser) => saveLoginInfo(user, db.user),
  logout,
  db,
  dbNames: DatabaseNames,
  getOwner: (): string | null => config.ownerId,
  destroyLocalDB,
  initSync,
  /** Does the same as `initSync`. Not used at present. */
  initCopy: initSync,
  startSync,
  stopSync,
  syncNow,
  on: agentEvents.on.bind(agentEvents),
  off: agentEvents.off.bind(agentEvents),
}
