import { markRaw } from 'vue'
import type { Context } from '@/core/configuration/Context'
import { AppModes } from '@/core/constants/application/AppModes'
import { AssetStrategy } from '@/core/constants/files/AssetStrategy'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'
import { ContextService } from '@/start/context/ContextService'

const logger = getLogger('AppService')

/** Creates the context and stores it in `ContextStore`. Then loads the texts of the user's interface language. */
export async function createContext(store: AppStore, fullPath: string): Promise<Context> {
  store.commit('ContextStore/updateClientNodeContext')
  // Both read from local storage and fill their store modules immediately, so there is nothing to wait for.
  void store.dispatch('UserStore/fillUserFromDb')
  void store.dispatch('RecentBookStore/fillRecentBooksFromDb')
  logger.info(`Current url ${fullPath}`)
  const { parameters, ...servers } = await ContextService.init('reader')
  await store.dispatch('ContextStore/setContext', {
    ...servers,
    parameters: markRaw(parameters),
    mode: AppModes.READER,
    systemLanguage: store.getters['ContextStore/getSystemLanguage'],
    assetStretagy: AssetStrategy.OFFLINE_SOURCE,
    initErrors: [],
  })
  await store.dispatch('ContextStore/setDefaultSystemLanguage')
  return store.getters['ContextStore/contextGetter']
}
