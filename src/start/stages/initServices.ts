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
import { OpenPublicationService } from '@/reader/opening/OpenPublicationService'
import { UserService } from '@/session/UserService'
import { loadReaderStores } from '@/start/loadReaderStores'
import { listenForInitialDocuments } from '@/start/reactions/listenForUserDocuments'

function startLogShipping(context: Context, runId: string): void {
  MessageBufferService.init(context, runId)
  MessageBuffer.setImpl(MessageBufferService)
}

function startSettings(context: Context): void {
  UnifiedSettingService.setRequest(RequestService.request)
  UnifiedSettingService.init(context)
}

/** Narration that was heard can be heard again without a network. */
async function keepHeardFiles(): Promise<void> {
  await firstScreen.promise
  await whenPageIdle()
  const { ApplicationCacheStore } = await import('@/assets/ApplicationCacheStore')
  await ApplicationCacheStore.init()
}

/** REST requests wait for `RestClient`: whatever is awaited before it must not await one. */
export async function initServices(store: AppStore, router: Router, context: Context): Promise<void> {
  const { errors } = await AssetsManager.init(context)
  await FeatureDetectorService.init()
  ShortenerService.init(context)
  if (!store.getters['ContextStore/inIframe']) {
    void agentService.init(context)
    listenForInitialDocuments(store)
  }
  void keepHeardFiles()
  GoogleAnalyticsUtils.init(context)
  startLogShipping(context, store.getters['UserStore/getRunId'])
  await UserService.init({ parameters: context.parameters, serverUrl: context.serverUrl })
  context.initErrors = [...errors]
  RestClient.init(context)
  RequestService.init(context)
  startSettings(context)
  void OpenPublicationService.init(context, router)
  setPublicationOpener(async (request) => {
    const reader = await import('@/reader/opening/PublicationNavigateLogicService')
    await reader.PublicationNavigateLogicService.openPublication(
      await loadReaderStores(store),
      router,
      request,
    )
  })
  await LibraryStoreService.init(context)
  HttpClient.init({ store })
}
