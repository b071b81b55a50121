import { RouteNames } from '@/core/constants/navigation/RouteNames'
import { PublicationTypes } from '@/core/constants/publications/PublicationTypes'
import { firstScreen } from '@/core/firstScreen'
import { getLogger } from '@/core/logging/Logger'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import { hasStoreModule, runStoreHooks, type AppStore } from '@/core/store'
import type { StoredDocument } from '@/core/StoredDocument'
import { whenPageIdle } from '@/core/utilities/whenPageIdle'
import { agentService } from '@/data/agent/agentService'
import { findDocument } from '@/data/documents/findDocument'
import type { UserSettingsDocument } from '@/data/documents/UserDocuments'

const logger = getLogger('listenForUserDocuments')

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

function applyRemoteSettings(documents: StoredDocument[]): void {
  const settings = findDocument(documents, 'userSettings')
  if (settings) UnifiedSettingService.applyRemoteSettings(settings)
}

/** Passes the documents to the store modules. An empty list means that any document can have changed. */
function handleChangedDocuments(store: AppStore, documents: StoredDocument[]): void {
  applyRemoteSettings(documents)
  void runStoreHooks(store, 'onDocuments', { documents, isInitial: false })
}

/** Called when the user's documents have been replicated for the first time in this session. */
async function handleFirstSync(store: AppStore): Promise<void> {
  const settings = await UnifiedSettingService.syncWithServer<UserSettingsDocument>()
  await runStoreHooks(store, 'onDocuments', { documents: settings ? [settings] : [], isInitial: true })
  await addOpenBookToRecent(store)
}

/**
 * Passes the documents that the server sends to a new device to the store modules. Must be called before the agent
 * gets its first credentials, because the agent then loads these documents.
 */
export function listenForInitialDocuments(store: AppStore): void {
  agentService.on('init_data_filled', (documents) => {
    applyRemoteSettings(documents)
    if (documents.length) void runStoreHooks(store, 'onDocuments', { documents, isInitial: true })
  })
}

/** Passes changes from the user's other devices to the store modules, and sends pending changes of this device. */
export function listenForUserDocuments(store: AppStore): void {
  // The databases of a user have been opened.
  agentService.on('init', (owner) => void sendPendingChanges(owner))
  // The first replication has exchanged all changes.
  agentService.on('start_sync_finished', () => void handleFirstSync(store))
  // A later replication has done the same, for example after a lost connection. It does not report which documents
  // changed.
  agentService.on('on_complete_data', () => handleChangedDocuments(store, []))
  // Single documents have arrived from another device or another tab.
  agentService.on('update_received', ({ docs = [] }) => handleChangedDocuments(store, docs))
}
