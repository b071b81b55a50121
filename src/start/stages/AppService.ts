import type { RouteLocationNormalized, Router } from 'vue-router'
import type { Context } from '@/core/configuration/Context'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore, RootStore } from '@/core/store'
import { registerSessionListeners } from '@/start/stages/registerSessionListeners'
import { stages } from '@/start/stages/stages'

const START_LIMIT = 60_000

const logger = getLogger('AppService')

export function createAppService() {
  let isStarted = false
  let isUserLoaded = false
  return {
    /** Starts the application once; every later call gives nothing at once, whatever came of the first. */
    async init(
      store: RootStore,
      router: Router,
      opened: RouteLocationNormalized = router.currentRoute.value,
    ): Promise<Context | undefined> {
      if (isStarted) return undefined
      isStarted = true
      registerSessionListeners()
      void store.dispatch('ZoomStore/init')
      void store.dispatch('ContextStore/subscribeOffline')
      const watchdog = setTimeout(
        () => logger.error(`Initialize application services take a too long time:${START_LIMIT}ms`),
        START_LIMIT,
      )
      try {
        const context = await stages.beforeFirstPage(store, router, opened)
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
      if (isUserLoaded) return
      isUserLoaded = true
      await stages.afterFirstPage(store)
    },
  }
}

/** The one start of this page load. */
export const AppService = createAppService()
