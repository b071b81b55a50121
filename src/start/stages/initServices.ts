import type { Router } from 'vue-router'
import { AssetsManager } from '@/assets/AssetsManager'
import { setPublicationOpener } from '@/controls/popups/publicationOpener'
import type { Context } from '@/core/configuration/Context'
import { firstScreen } from '@/core/firstScreen'
import { MessageBuffer } from '@/core/logging/MessageBuffer'
import { UnifiedSettingService } from '@/core/settings/UnifiedSettingService'
import type { AppStore } from '@/core/store'
import { whenPageIdle } from '@/core/utilities/whenPageIdle'
import { agentService } from '@/data/agent/agentService'
import { HttpClient } from '@/data/HttpClient'
import { MessageBufferService } from '@/data/MessageBufferService'
import { RequestService } from '@/data/RequestService'
import { RestClient } from '@/data/RestClient'
import { ShortenerService } from '@/data/ShortenerService'
import { LibraryStoreService } from '@/library/loading/LibraryStoreService'
import { GoogleAnalyticsUtils } from '@/platform/analytics/GoogleAnalyticsUtils'
import { FeatureDetectorService } from '@/platform/FeatureDetectorService'
import { importWhenOnline } from '@/platform/importWhenOnline'
import { OpenPublicationService } from '@/reader/opening/OpenPublicationService'
import { UserService } from '@/session/UserService'
import { loadReaderStores } from '@/start/loadReaderStores'
import { listenForInitialDocuments } from '@/start/reactions/listenForUserDocuments'

function startLogShipping(context: Context, runId: string): void {
  MessageBufferService.init(context, runId)
  MessageBuffer.setImpl(MessageBufferService)
}

function initSettings(context: Context): void {
  UnifiedSettingService.setRequest(RequestService.request)
  UnifiedSettingService.init(context)
}

/** Lets popups open a publication. They belong to an earlier layer, which must not import the reader. */
function initPublicationOpener(store: AppStore, router: Router): void {
  setPublicationOpener(async (request) => {
    const { PublicationNavigateLogicService } =
      await import('@/reader/opening/PublicationNavigateLogicService')
    await PublicationNavigateLogicService.openPublication(await loadReaderStores(store), router, request)
  })
}

/** Starts the cache for narration. What the user hears after that can also be played offline. */
async function initAudioCache(): Promise<void> {
  await firstScreen.promise
  await whenPageIdle()
  const { ApplicationCacheStore } = await importWhenOnline(() => import('@/assets/ApplicationCacheStore'))
  await ApplicationCacheStore.init()
}

/**
 * Initialises the services. Most of them only store their configuration, so the order hardly matters, with one
 * exception: requests wait for `RestClient.init`, so nothing that is awaited before it may send one.
 */
export async function initServices(store: AppStore, router: Router, context: Context): Promise<void> {
  // `reportStartErrors` shows these errors later.
  const { errors } = await AssetsManager.init(context)
  await FeatureDetectorService.init()
  ShortenerService.init(context)
  // The agent answers requests from the user's documents on the device. In an iframe, the server answers all of them.
  if (!store.getters['ContextStore/inIframe']) {
    void agentService.init(context)
    listenForInitialDocuments(store)
  }
  void initAudioCache()
  GoogleAnalyticsUtils.init(context)
  startLogShipping(context, store.getters['UserStore/getRunId'])
  await UserService.init({ parameters: context.parameters, serverUrl: context.serverUrl })
  context.initErrors = [...errors]

  // `RequestService` asks the agent first, and otherwise `RestClient`, which sends all its requests with `HttpClient`.
  RestClient.init(context)
  RequestService.init(context)
  initSettings(context)
  void OpenPublicationService.init(context, router)
  initPublicationOpener(store, router)
  await LibraryStoreService.init(context)
  HttpClient.init({ store })
}
