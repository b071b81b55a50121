import { openDB } from 'idb'
import 'pouchdb-browser'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import type { Context } from '@/core/configuration/Context'
import { firstScreen } from '@/core/firstScreen'
import { agentService } from '@/data/agent/agentService'
import { agentStorage } from '@/data/agent/agentStorage'
import '@/data/agent/localAgent'
import { RequestService } from '@/data/RequestService'
import { RestClient } from '@/data/RestClient'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'

// Whatever loads with the credentials is imported here, as it lies on an installed device: also without a network.

const { serverUrl, agent } = BuiltInConfiguration

const context: Context = {
  // A document server that was away is asked again after a second.
  parameters: { ...BuiltInConfiguration, agent: { ...agent, syncInterval: 2000 } },
  serverUrl,
  downloadUrl: serverUrl,
  mode: 'reader',
  systemLanguage: 'en',
  assetStretagy: 'offlineSource',
  initErrors: [],
}

/** The documents of the application without its screens. */
export interface DocumentsPage {
  RequestService: typeof RequestService
  RestClient: typeof RestClient
  agentService: typeof agentService
  agentStorage: typeof agentStorage
  /** How often documents have arrived. */
  updateCount: number
}

declare global {
  interface Window {
    documents: DocumentsPage
  }
}

const page: DocumentsPage = { RequestService, RestClient, agentService, agentStorage, updateCount: 0 }

// The storage test has a short limit: it begins when the same opening, asked for later, has succeeded here.
void openDB('test').then((database) => {
  database.close()
  return FeatureDetectorService.init()
})
agentService.init(context)
agentService.on('update_received', () => (page.updateCount += 1))
RestClient.init(context)
RequestService.init(context)
OnlineStatusMonitor.startListen()
firstScreen.resolve()
window.documents = page
