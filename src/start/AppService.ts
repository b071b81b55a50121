import type { RouteLocationNormalized, Router } from 'vue-router'
import type { Context } from '@/core/configuration/Context'
import { ManagePublicationsStates } from '@/core/constants/navigation/ManagePublicationsStates'
import { getLogger, initParams } from '@/core/logging/Logger'
import type { AppStore, RunningStore } from '@/core/store'
import { OnlineStatusMonitor } from '@/platform/OnlineStatusMonitor'
import { checkSession } from '@/start/checkSession'
import { createContext } from '@/start/createContext'
import { handOverSession } from '@/start/handOverSession'
import { followStoreActions } from '@/start/reactions/followStoreActions'
import { followUserDocuments } from '@/start/reactions/followUserDocuments'
import { reportStartErrors } from '@/start/reportStartErrors'
import { startAgentUser } from '@/start/startAgentUser'
import { startReaderStage } from '@/start/startReaderStage'
import { startServices } from '@/start/startServices'

const START_LIMIT = 60_000

const logger = getLogger('AppService')

/** What the pages rely on, in the order in which it relies on each other. */
async function prepareServices(
  store: RunningStore,
  router: Router,
  opened: RouteLocationNormalized,
): Promise<Context> {
  const context = await createContext(store, opened.fullPath)
  await startServices(store, router, context)
  return context
}

function addPlatformClasses(store: RunningStore): void {
  document.body.classList.add(...store.getters['ContextStore/getPlatformBodyClassList'])
  document.documentElement.classList.add(...store.getters['ContextStore/getPlatformHtmlClassList'])
}

/** What needs the services, and may itself navigate. */
async function prepareApplication(store: RunningStore, router: Router, context: Context): Promise<void> {
  // First: a server that is found to be away must stay so for the steps that follow.
  OnlineStatusMonitor.startListen()
  OnlineStatusMonitor.forceUpdateOnlineStatus()
  followStoreActions(store, router)
  followUserDocuments(store)
  await store.dispatch('UserStore/guestAutoLoginIfNeed')
  await checkSession(store)
  void startAgentUser(store)
  initParams({ version: context.parameters.version, buildNumber: context.parameters.build_number })
  if (!store.getters['ContextStore/isOnline']) {
    const managePublicationsState = ManagePublicationsStates.LIBRARY
    void store.dispatch('LibraryStore/reinitState', { managePublicationsState, forceRemote: false })
  }
  void store.dispatch('LibraryStore/initCompilationCoversList')
  void store.dispatch('ContextStore/initPlatformClasses')
  addPlatformClasses(store)
  reportStartErrors(store)
}

export function createAppService() {
  let isStarted = false
  let isReaderStageStarted = false
  return {
    /** Starts the application once; every later call gives nothing at once, whatever came of the first. */
    async init(
      store: RunningStore,
      router: Router,
      opened: RouteLocationNormalized = router.currentRoute.value,
    ): Promise<Context | undefined> {
      if (isStarted) return undefined
      isStarted = true
      handOverSession()
      void store.dispatch('ZoomStore/init')
      void store.dispatch('ContextStore/subscribeOffline')
      const watchdog = setTimeout(
        () => logger.error(`Initialize application services take a too long time:${START_LIMIT}ms`),
        START_LIMIT,
      )
      try {
        const context = await prepareServices(store, router, opened)
        await prepareApplication(store, router, context)
        store.commit('ContextStore/setStoresInit', true)
        performance.mark('storesInit')
        return context
      } catch (error) {
        logger.fatal(error)
        throw error
      } finally {
        clearTimeout(watchdog)
      }
    },

    /** The rest, once there is a session; only the first call counts. */
    async initAppReaderAfterStart(store: AppStore): Promise<void> {
      if (isReaderStageStarted) return
      isReaderStageStarted = true
      await startReaderStage(store)
    },
  }
}

/** The one start of this page load. */
export const AppService = createAppService()
