import { markRaw } from 'vue'
import { AssetsManager } from '@/assets/AssetsManager'
import { BuiltInConfiguration } from '@/core/configuration/BuiltInConfiguration'
import { AppModes } from '@/core/constants/application/AppModes'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import type { RootStore } from '@/core/store'
import { HttpClient } from '@/data/HttpClient'
import { RestClient } from '@/data/RestClient'
import { storedSession } from '@/session/storedSession'
import type { UserRecord } from '@/session/UserProfile'
import { mountPage } from '../gallery/mountPage'
import DictionaryPage from './DictionaryPage.vue'

const serverUrl = new URL('/server/', location.href).href

/** Signs in a guest. If the server is unreachable, the page uses the session of its last visit. */
async function startSession(store: RootStore): Promise<void> {
  await store.dispatch('ContextStore/setContext', {
    parameters: markRaw(BuiltInConfiguration),
    serverUrl,
    downloadUrl: serverUrl,
    mode: AppModes.READER,
    systemLanguage: store.getters['ContextStore/getSystemLanguage'],
    assetStretagy: AssetStrategy.OFFLINE_SOURCE,
    initErrors: [],
  })
  const context = store.getters['ContextStore/contextGetter']
  await AssetsManager.init(context)
  RestClient.init(context)
  HttpClient.init({ store })
  void store.dispatch('ContextStore/subscribeOffline')
  try {
    const { data } = await RestClient.restRequest<{ user: UserRecord; sessionId: string; runId: string }>(
      'post',
      'Session',
      'skiplogin',
      { userId: storedSession.getProfile().id },
    )
    const { user, sessionId, runId } = data
    storedSession.save({ profile: user, SID: sessionId, runId })
  } catch {
    console.info('The server is unreachable.')
  }
  await store.dispatch('UserStore/fillUserFromDb')
}

void mountPage(DictionaryPage, startSession)
