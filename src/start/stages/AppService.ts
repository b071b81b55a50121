import type { RouteLocationNormalized, Router } from 'vue-router'
import type { Context } from '@/core/configuration/Context'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore, RunningStore } from '@/core/store'
import { createContext } from '@/start/context/createContext'
import { handOverSession } from '@/start/stages/handOverSession'
import { prepareApplication } from '@/start/stages/prepareApplication'
import { startReaderStage } from '@/start/stages/startReaderStage'
import { startServices } from '@/start/stages/startServices'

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

/** A link may sign in, confirm a registration or invite to one. */
async function followLink(store: AppStore, router: Router): Promise<void> {
  const link = CookieQueryParamsService.getAllParams(router)
  if (store.getters['ContextStore/inIframe'] || !Object.keys(link).length) return
  try {
    const { LinksHandlerService } = await import('@/start/links/LinksHandlerService')
    await LinksHandlerService.handle(store, router)
  } catch (error) {
    logger.error('The link that opened the application was not followed:', error)
  }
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
        await followLink(store, router)
        await prepareApplication(store, router, opened, context)
        void store.dispatch('LoginStore/tryShowSegmentationPopup')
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
