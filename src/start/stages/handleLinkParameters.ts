import type { Router } from 'vue-router'
import { CookieQueryParamsService } from '@/core/CookieQueryParamsService'
import { getLogger } from '@/core/logging/Logger'
import type { AppStore } from '@/core/store'

const logger = getLogger('AppService')

/** Handles the parameters of the link that has opened the application. It can sign in or confirm a registration. */
export async function handleLinkParameters(store: AppStore, router: Router): Promise<void> {
  const parameters = CookieQueryParamsService.getAllParams(router)
  if (store.getters['ContextStore/inIframe'] || !Object.keys(parameters).length) return
  try {
    const { LinksHandlerService } = await import('@/start/links/LinksHandlerService')
    await LinksHandlerService.handle(store, router)
  } catch (error) {
    logger.error('The link that has opened the application could not be handled:', error)
  }
}
