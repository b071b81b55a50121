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

// The application loads some of these modules only after the sign-in. Here, they are part of the page, so that a test
// can sign in offline, as on a device that has the whole application.

const { serverUrl, agent } = BuiltInConfiguration

const context: Context = {
  // A failed replication is repeated after half of this interval (in ms) at the latest.
  parameters: { ...BuiltInConfiguration, agent: { ...agent, syncInterval: 2000 } },
  serverUrl,
  downloadUrl: serverUrl,
  mode: 'reader',
  systemLanguage: 'en',
  assetStretagy: 'offlineSource',
  initErrors: [],
}

/** The modules of the application that store and replicate documents. */
export interface DocumentsPage {
  RequestService: typeof RequestService
  RestClient: typeof RestClient
  agentService: typeof agentService
  agentStorage: typeof agentStorage
  /** How often documents have arrived from the server or from another tab. */
  updateCount: number
}

declare global {
  interface Window {
    documents: DocumentsPage
  }
}

const page: DocumentsPage = { RequestService, RestClient, agentService, agentStorage, updateCount: 0 }

// `FeatureDetectorService.init` waits only 3 s for the first database. If that takes longer, as on a busy machine, the
// application stores nothing. So this page opens a database before it calls `init`.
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
