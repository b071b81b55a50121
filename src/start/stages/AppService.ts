import type { RouteLocationNormalized, Router } from 'vue-router'
import type { Context } from '@/core/configuration/Context'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore, RootStore } from '@/core/store'
import { registerSessionListeners } from '@/start/stages/registerSessionListeners'
import { stages } from '@/start/stages/stages'

/** After this time, a start that is not complete is reported as an error. */
const START_LIMIT_MS = 60_000

const logger = getLogger('AppService')

export function createAppService() {
  let isStarted = false
  let hasContinued = false
  return {
    /**
     * Starts the application and returns its context. Only the first call does this. Later calls return undefined
     * immediately, even if the start has failed or still continues.
     */
    async init(
      store: RootStore,
      router: Router,
      initialRoute: RouteLocationNormalized = router.currentRoute.value,
    ): Promise<Context | undefined> {
      if (isStarted) return undefined
      isStarted = true
      registerSessionListeners()
      void store.dispatch('ZoomStore/init')
      void store.dispatch('ContextStore/subscribeOffline')
      const slowStartTimer = setTimeout(
        () => logger.error(`Initialize application services take a too long time:${START_LIMIT_MS}ms`),
        START_LIMIT_MS,
      )
      try {
        const context = await stages.beforeFirstPage(store, router, initialRoute)
        store.commit('ContextStore/setStoresInit', true)
        performance.mark('storesInit')
        return context
      } catch (error) {
        logger.fatal(error)
        throw error
      } finally {
        clearTimeout(slowStartTimer)
      }
    },

    /** Does the rest of the start when there is a session. Only the first call has an effect. */
    async initAppReaderAfterStart(store: AppStore): Promise<void> {
      if (hasContinued) return
      hasContinued = true
      await stages.afterFirstPage(store)
    },
  }
}

/** Starts the application. Tests create their own instance, because each one starts only once. */
export const AppService = createAppService()
