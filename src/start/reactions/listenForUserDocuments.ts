import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { ALL_DOCUMENTS, hasStoreModule, runStoreHooks, type AppStore } from '@/core/store'
import type { StoredDocument } from '@/core/StoredDocument'
import { whenPageIdle } from '@/core/utilities/whenPageIdle'
import { agentService } from '@/data/agent/agentService'
import { findDocument } from '@/data/documents/findDocument'
import type { UserSettingsDocument } from '@/data/documents/UserDocuments'

const logger = getLogger('listenForUserDocuments')

/**
 * Passes the documents that the server sends to a new device to the store modules. Must be called before the agent
 * gets its first credentials, because the agent then loads these documents.
 */
export function listenForInitialDocuments(store: AppStore): void {
  agentService.on('init_data_filled', (documents) => handleInitialDocuments(store, documents))
}

/** Passes changes from the user's other devices to the store modules, and sends pending changes of this device. */
export function listenForUserDocuments(store: AppStore): void {
  agentService.on('init', (owner) => void sendPendingChanges(owner))
  agentService.on('start_sync_finished', () => void handleFirstReplication(store))
  agentService.on('on_complete_data', () => handleLaterReplication(store))
  agentService.on('update_received', ({ docs = [] }) => handleChangedDocuments(store, docs))
}

function handleInitialDocuments(store: AppStore, documents: StoredDocument[]): void {
  if (!documents.length) return
  applyRemoteSettings(documents)
  void runStoreHooks(store, 'onDocuments', { ...ALL_DOCUMENTS, documents })
}

/** Sends the changes that this user has made earlier on this device. Their databases have just been opened. */
async function sendPendingChanges(owner: string): Promise<void> {
  await firstScreen.promise
  await whenPageIdle()
  try {
    const { sendWaitingSets } = await import('@/start/reactions/sendWaitingSets')
    await sendWaitingSets(owner)
  } catch (error) {
    logger.warn(`Could not send pending changes; they stay on this device: ${error}`)
  }
}

async function handleFirstReplication(store: AppStore): Promise<void> {
  const settings = await UnifiedSettingService.syncWithServer<UserSettingsDocument>()
  await runStoreHooks(store, 'onDocuments', { ...ALL_DOCUMENTS, documents: settings ? [settings] : [] })
  await addOpenBookToRecent(store)
}

/** After a lost connection, the replication has started again. It does not report which documents have changed. */
function handleLaterReplication(store: AppStore): void {
  void runStoreHooks(store, 'onDocuments', { ...ALL_DOCUMENTS, isInitial: false })
}

/** The documents were changed on another device or in another tab. */
function handleChangedDocuments(store: AppStore, documents: StoredDocument[]): void {
  applyRemoteSettings(documents)
  void runStoreHooks(store, 'onDocuments', { documents, areOthersOutdated: false, isInitial: false })
}

function applyRemoteSettings(documents: StoredDocument[]): void {
  const settings = findDocument(documents, 'userSettings')
  if (settings) UnifiedSettingService.applyRemoteSettings(settings)
}

/**
 * Adds the open book to the recent books again, because the list from the user's other devices has replaced the one
 * that contained it.
 */
async function addOpenBookToRecent(store: AppStore): Promise<void> {
  if (!hasStoreModule(store, 'OpenParameterStore')) return
  const publicationId = store.getters['OpenParameterStore/getPublicationId']
  const isBook = store.getters['OpenParameterStore/getPublicationType'] === PublicationTypes.BOOK
  const isReading = store.getters['ContextStore/appState'] === RouteNames.PRESENT_PUBLICATION
  if (!isReading || !publicationId || !isBook) return
  const appMode = store.getters['ContextStore/appModeGetter']
  await store.dispatch('RecentBookStore/addRecentItem', { publicationId, appMode })
}
