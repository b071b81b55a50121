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

const logger = getLogger('followUserDocuments')

/** What was opened before the user's other devices were heard of is the newest all the same. */
async function addOpenBook(store: AppStore): Promise<void> {
  if (!hasStoreModule(store, 'OpenParameterStore')) return
  const publicationId = store.getters['OpenParameterStore/getPublicationId']
  const isBook = store.getters['OpenParameterStore/getPublicationType'] === PublicationTypes.BOOK
  const isReading = store.getters['ContextStore/appState'] === RouteNames.PRESENT_PUBLICATION
  if (!isReading || !publicationId || !isBook) return
  const appMode = store.getters['ContextStore/appModeGetter']
  await store.dispatch('RecentBookStore/addRecentItem', { publicationId, appMode })
}

/** Nobody looks at it, so the first page comes before. */
async function sendWaiting(owner: string): Promise<void> {
  await firstScreen.promise
  await whenPageIdle()
  try {
    const { sendWaitingSets } = await import('@/start/reactions/sendWaitingSets')
    await sendWaitingSets(owner)
  } catch (error) {
    logger.warn(`What waits on the device stays there: ${error}`)
  }
}

/** Also while no book is open that would show them. */
function keepSettings(documents: StoredDocument[]): void {
  const settings = findDocument(documents, 'userSettings')
  if (settings) UnifiedSettingService.applyRemoteSettings(settings)
}

async function followFirstSync(store: AppStore): Promise<void> {
  const settings = await UnifiedSettingService.syncWithServer<UserSettingsDocument>()
  await runStoreHooks(store, 'onDocuments', { documents: settings ? [settings] : [], isInitial: true })
  await addOpenBook(store)
}

/** Before the first credentials, which bring the user's documents from the server. */
export function listenForInitialDocuments(store: AppStore): void {
  agentService.on('init_data_filled', (documents) => {
    keepSettings(documents)
    if (documents.length) void runStoreHooks(store, 'onDocuments', { documents, isInitial: true })
  })
}

/** Brings what the user did on other devices into the stores. */
export function listenForUserDocuments(store: AppStore): void {
  const tell = (documents: StoredDocument[] = []): void => {
    keepSettings(documents)
    void runStoreHooks(store, 'onDocuments', { documents, isInitial: false })
  }
  agentService.on('init', (owner) => void sendWaiting(owner))
  agentService.on('on_complete_data', () => tell())
  agentService.on('update_received', ({ docs }) => tell(docs))
  agentService.on('start_sync_finished', () => void followFirstSync(store))
}
